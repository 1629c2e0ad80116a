/*
 * Goes to the wish pool and turns a failed opening into a message.
 */
import { links } from "../../core/links";
import { showToast } from "../../platform/dialogs";
import { navigateTo } from "../../platform/pages/stack";

export async function openWishPool() {
  await navigateTo(links.wishPool()).catch(() => showToast("许愿池打开失败，请重试"));
}
