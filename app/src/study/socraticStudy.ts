import { onMounted, ref } from "vue";
import { noteMistake } from "../core/mistakes";
import { showToast } from "../platform/dialogs";
import { canOpen, navigateTo } from "../platform/pages/stack";
import { removeStored, writeStored } from "../platform/storage";
import { getBookIndex } from "../core/calls/study";
import { links } from "../core/links";
import { cleanTargetWords } from "./targetWords";

/** Whether the tutor may be offered: the server has approved this build, and his page is there. */
export function useAuditApproved() {
  const approved = ref(false);
  onMounted(async () => {
    if (!canOpen(links.tutor())) return;
    const index = await getBookIndex().catch(noteMistake); // without an answer he isn't offered
    approved.value = ["true", "1"].includes(String(index?.audit));
  });
  return approved;
}

let isOpening = false;
/** Hands a list's words over to the tutor, and the text that they come from if there is one, and opens his page, which takes them out of the browser's store. */
export async function openSocraticStudy(words: readonly { word: string }[], unitName = "", bookId = "", text = "") {
  if (isOpening) return;
  isOpening = true;
  const contextKey = `socratic-entry-${Date.now()}-${Math.random().toString(36).slice(2)}`;
  try {
    writeStored(contextKey, { words: cleanTargetWords(words), unit: unitName || "当前单词列表", text });
    await navigateTo(links.tutor({ contextKey, bookId, unitName }));
  } catch (error) {
    noteMistake(error);
    removeStored(contextKey);
    showToast("暂时无法打开，请重试");
  } finally {
    isOpening = false;
  }
}
