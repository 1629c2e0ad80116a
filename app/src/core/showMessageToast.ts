import { showToast, type ToastIcon } from "../platform/dialogs";
import { ApiError } from "./ApiError";

const silent = [1001, 9666];

/** Turns whatever went wrong into one short message. A call that asked for a login has opened the login page and says nothing. */
export function showMessageToast(message: unknown, icon: ToastIcon = "none") {
  const text = textOf(message).trim();
  if (text) showToast(text, icon);
}

function textOf(message: unknown): string {
  if (message instanceof ApiError && silent.includes(message.code)) return "";
  if (message instanceof Error) return message.message;
  if (message === null || message === undefined) return "";
  return typeof message === "object" ? JSON.stringify(message) : String(message as string | number);
}

/** Where every failure that nobody caught ends: a failed call is the learner's to know, anything else is our own mistake. */
export function reportFailure(error: unknown) {
  if (error instanceof ApiError) showMessageToast(error);
  else console.error(error);
}
