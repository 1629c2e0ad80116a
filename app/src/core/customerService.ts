import { chatApp } from "../platform/share";
import { showToast } from "../platform/dialogs";
import { askForContact } from "./calls/accounts";

/** The people at the desk talk in the chat app; the ticket tells them who has come. */
export async function openCustomerService() {
  try {
    const { ticket } = await askForContact({ purpose: "CUSTOMER_SERVICE" });
    const desk = `${location.origin}/#/pages/common/wechatContact?ticket=${encodeURIComponent(ticket)}`;
    const page = `pages/common/webview?title=${encodeURIComponent("添加客服")}&url=${encodeURIComponent(desk)}`;
    if (!chatApp.openMiniProgram) throw new Error("微信分享服务不可用");
    await chatApp.openMiniProgram(page);
  } catch (error) {
    console.warn("客服页面打开失败", error);
    showToast("请确认已安装微信后重试");
  }
}
