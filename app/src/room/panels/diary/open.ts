import { ref } from "vue";

export const isDiaryOpen = ref(false);
