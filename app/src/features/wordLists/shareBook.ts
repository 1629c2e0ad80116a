/*
 * Asks for confirmation, then shares a link to the book at its open unit; without a yes nothing is
 * shared.
 */
import { confirmDialog } from "../../platform/dialogs";
import { chatApp, shareLink } from "../../platform/share";
import type { Book } from "./useBook";

/** Who has the link may read the book, and change nothing. */
export async function shareBook({ reply, unit, shared }: Book) {
  // A missing name is dropped, so no separator is left hanging.
  const names = [reply.value?.bookName, unit.value?.name].filter(Boolean);
  const title = chatApp.sendCard ? "微信分享" : "分享词书";
  if (!(await confirmDialog({ title, text: names.join(" · "), confirm: "确认分享", cancel: "再想想" }))) return;
  await shareLink({ title: names.join(" - "), url: `${location.origin}${location.pathname}#${shared()}` });
}
