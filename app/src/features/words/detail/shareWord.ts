import { links } from "../../../core/links";
import { confirmDialog } from "../../../platform/dialogs";
import { chatApp, shareLink } from "../../../platform/share";

/** Whoever opens the link sees this one word, with or without an account. */
export async function shareWord({ id, word }: { id: number; word: string }, bookId: string) {
  const title = chatApp.sendCard ? "微信分享" : "分享单词";
  const agreed = await confirmDialog({
    title,
    text: `把这个单词分享给同学，一起轻松记单词\n${word}`,
    confirm: "确认分享",
    cancel: "再想想",
  });
  if (!agreed) return;
  const address = links.words({
    shareFlag: 1,
    index: 0,
    bookId,
    wordIds: id,
  });
  const url = `${location.origin}${location.pathname}#${address}`;
  await shareLink({ title: `“${word}“这个词要怎么学？`, url });
}
