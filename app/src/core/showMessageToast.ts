import type { MessageFromRoom } from "@velmo/protocol";
import { nextTick } from "vue";
import { showToast, type ToastIcon } from "../platform/dialogs";
import { online } from "../platform/network";
import { explained } from "../platform/pages/pageFile";
import { inScript } from "../platform/script";
import { Hitch } from "../platform/hitch";
import { ApiError } from "./ApiError";
import { sentenceOf } from "./mistakes";

const silent = [1001, 9666];

/** Turns whatever went wrong into one short message. A call that asked for a login has opened the login page and says nothing. */
export function showMessageToast(message: unknown, icon: ToastIcon = "none") {
  const text = textOf(message).trim();
  if (text) showToast(text, icon);
}

function textOf(message: unknown): string {
  if (message instanceof ApiError && silent.includes(message.code)) return "";
  if (message instanceof Error) return sentenceOf(message);
  if (message === null || message === undefined) return "";
  return typeof message === "object" ? JSON.stringify(message) : String(message as string | number);
}

/** A page that says why it stays empty has a way back beside it; a message would only say it twice. */
const standsOnPage = (text: string) =>
  [...document.querySelectorAll("[role=alert]")].some((alert) => alert.textContent.includes(inScript(text)));

/** A part of the app that got lost on its way, as each browser calls it. */
const isLost = (error: unknown) => /import(ed|ing a) module/i.test(String(error));

/** Our own mistake. Whoever runs the server hears of it. */
export function hearMistake(error: unknown) {
  console.error(error);
  // Without a network pages don't come, and that is nobody's mistake.
  if (online.value && !isLost(error))
    void import("./reportMistake").then((ours) => ours.reportMistake(error)).catch(() => undefined);
}

/** Where every failure that nobody caught ends: a failed call is the learner's to know, anything else is our own mistake. */
export function reportFailure(error: unknown) {
  if (isLost(error) && !explained.has(error as object)) showToast("有一部分没有加载到，请检查网络后重新打开应用");
  if (!(error instanceof Hitch)) return hearMistake(error);
  void nextTick(() => standsOnPage(error.message) || showMessageToast(error));
}

/** Zolu's room is a page of its own, without a way to the server. */
export function hearRoom() {
  addEventListener("message", ({ origin, data }: MessageEvent<MessageFromRoom | undefined>) => {
    if (origin !== location.origin || data?.type !== "zolu-mistake") return;
    hearMistake(Object.assign(new Error(data.message), { stack: data.stack }));
  });
}
