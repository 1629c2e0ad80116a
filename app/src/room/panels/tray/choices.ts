import { ref } from "vue";

/** What she has chosen to see; it holds until the page closes. */
export const wearFilter = ref<"outfit" | "hat" | "accessory" | "tool">("outfit");
export const accessoryFilter = ref("all");
export const furnishFilter = ref("all");
