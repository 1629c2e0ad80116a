import { ref, watch } from "vue";
import type { Category } from "./goods";

/** What she looks at; it holds until the page closes. */
export const category = ref<Category>("outfit");
export const accessoryKind = ref("all");
export const furnitureKind = ref("all");

/** The shop's one line of news; it goes by itself. */
export const note = ref("");
const noteMs = 3300;
let ending: ReturnType<typeof setTimeout> | undefined;
watch(
  note,
  () => {
    clearTimeout(ending);
    ending = setTimeout(() => (note.value = ""), noteMs);
  },
  { flush: "sync" },
);
