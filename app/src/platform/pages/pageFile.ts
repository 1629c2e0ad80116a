import type { Component } from "vue";
import { confirmDialog, hideLoading, showLoading, showToast } from "../dialogs";
import { online } from "../network";

const offline = "页面没有打开，请检查网络后重试";
const arrived = new WeakSet<() => unknown>();

/** She is told why these didn't come. */
export const explained = new WeakSet<object>();

type Load = () => Promise<{ default: Component }>;

/** Has a page's code there for a time without a network. */
export async function fetchAhead(load: Load) {
  if (!online.value) return;
  await load().then(
    () => arrived.add(load),
    () => undefined, // whoever opens the page hears of it
  );
}

/** A page's code comes when it is first opened. Says so when that takes a while, and why when it doesn't come. */
export async function pageFile(load: Load) {
  // Browsers remember until the next reload that a module didn't come, so none is asked for without a network, unless the
  // phone keeps them all.
  if (!online.value && !arrived.has(load) && !navigator.serviceWorker?.controller) {
    showToast(offline);
    throw new Error("no network for a page's code");
  }
  const slow = setTimeout(showLoading, 300);
  try {
    const file = await load();
    arrived.add(load);
    return file.default;
  } catch (error) {
    explained.add(error as object);
    void explain();
    throw error;
  } finally {
    clearTimeout(slow);
    hideLoading();
  }
}

/** Either the network is gone; or it was, and the browser remembers; or the server has a newer app, whose files have other names. */
async function explain() {
  const reached = await fetch(location.pathname, { method: "HEAD", cache: "no-store" }).then(
    (answer) => answer.ok,
    () => false,
  );
  if (!reached) showToast(offline);
  else if (await confirmDialog({ title: "需要重新加载", text: "重新加载后就能打开这一页。", confirm: "重新加载" }))
    location.reload();
}
