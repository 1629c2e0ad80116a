import { ref } from "vue";

/** She has tapped the button; the board itself comes after the page. */
export const isWanted = ref(false);
