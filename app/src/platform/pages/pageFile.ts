import type { Component } from "vue";
import { confirmDialog, hideLoading, showLoading, showToast } from "../dialogs";

/** A page's code comes when it is first opened. Says so when that takes a while, and why when it doesn't come. */
export async function pageFile(load: () => Promise<{ default: Component }>) {
  const slow = setTimeout(showLoading, 300);
  try {
    return (await load()).default;
  } catch (error) {
    void explain();
    throw error;
  } finally {
    clearTimeout(slow);
    hideLoading();
  }
}

/** Either the network is gone, or the server has a newer app, whose files have other names. */
async function explain() {
  const reached = await fetch(location.pathname, { method: "HEAD", cache: "no-store" }).then(
    (answer) => answer.ok,
    () => false,
  );
  if (!reached) showToast("页面没有打开，请检查网络后重试");
  else if (await confirmDialog({ title: "应用有了新版本", text: "重新加载后就能打开这一页。", confirm: "重新加载" })) location.reload();
}
