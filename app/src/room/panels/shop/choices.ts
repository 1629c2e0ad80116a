import type { DrawReply } from "@velmo/protocol";
import { ref, watch } from "vue";
import type { Category } from "./goods";

/** What she looks at; it holds until the page closes. */
export const category = ref<Category>("outfit");
export const accessoryKind = ref("all");
export const furnitureKind = ref("all");

/** A blind box is being opened, and what came out of it. She may look at something else meanwhile. */
export const isDrawing = ref(false);
export const won = ref<{ account: string; prize: DrawReply["prize"] }>();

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
