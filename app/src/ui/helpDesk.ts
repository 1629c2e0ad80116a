import { askForContact, getHelpDesk } from "../core/calls/accounts";
import { showToast } from "../platform/dialogs";
import { openOver, whileHere } from "../platform/pages/over";
import { chatApp } from "../platform/share";
import HelpDesk from "./HelpDesk.vue";

/** Whether anybody can be reached: who runs the server says so in its settings. */
export async function hasHelpDesk() {
  return Boolean(chatApp.openMiniProgram) || Object.values(await getHelpDesk()).some(Boolean);
}

/** Inside a chat app the people at the desk talk there; the ticket tells them who has come. */
export async function openCustomerService() {
  if (chatApp.openMiniProgram) {
    const { ticket } = await askForContact({ purpose: "CUSTOMER_SERVICE" });
    const desk = `${location.origin}/#/pages/common/wechatContact?ticket=${encodeURIComponent(ticket)}`;
    const page = `pages/common/webview?title=${encodeURIComponent("添加客服")}&url=${encodeURIComponent(desk)}`;
    return chatApp.openMiniProgram(page);
  }
  const desk = await whileHere(getHelpDesk());
  if (!desk) return;
  if (Object.values(desk).some(Boolean)) openOver(HelpDesk, () => ({ desk }));
  else showToast("请在“我的 › 投诉举报”给我们留言");
}
