import { ref } from "vue";
import type { Category } from "./goods";

/** What she looks at; it holds until the page closes. */
export const category = ref<Category>("outfit");
export const accessoryKind = ref("all");
export const furnitureKind = ref("all");

/** The shop's one line of news. */
export const note = ref("");
