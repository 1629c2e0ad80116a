import { copyToClipboard } from "./clipboard";
import { showToast } from "./dialogs";

/** `picture` is an address of ours. */
export type ShareCard = { title: string; text?: string; url: string; picture?: string };

/**
 * What only a chat app around us can do: sign in with its account, send a card, open a mini program. A browser has
 * none, so most entries that need it aren't shown; a shell for such an app puts its own object here.
 */
export const chatApp: {
  signIn?: () => Promise<{ code: string }>;
  sendCard?: (card: ShareCard) => Promise<void>;
  openMiniProgram?: (path: string) => Promise<void>;
} = {};

/** Hands a link to whoever the learner chooses; where the browser can't share, the link is copied. */
export async function shareLink(card: ShareCard) {
  if (chatApp.sendCard) return chatApp.sendCard(card);
  if (navigator.share) {
    try {
      return await navigator.share(card);
    } catch (error) {
      if (error instanceof DOMException && error.name === "AbortError") return; // she thought better of it
    }
  }
  showToast((await copyToClipboard(card.url)) ? "链接已复制，去粘贴给朋友吧" : "复制失败，请重试");
}
