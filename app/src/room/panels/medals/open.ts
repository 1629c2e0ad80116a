import { ref } from "vue";

export const isWallOpen = ref(false);
/** The medal that is explained. */
export const explained = ref("");
