import { ref } from "vue";

export const isRenaming = ref(false);
