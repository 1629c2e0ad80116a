import { confirmDialog, showToast } from "./dialogs";
import { openPhoneHelp } from "./secureAddress";
import { readStored, writeStored } from "./storage";

const explained = "recordPermissionExplained";

async function microphoneState() {
  try {
    return (await navigator.permissions.query({ name: "microphone" as PermissionName })).state;
  } catch {
    return "prompt"; // this browser only tells by asking
  }
}

const faults: Partial<Record<string, string>> = {
  NotFoundError: "没有找到麦克风，请接上麦克风再试",
  NotReadableError: "麦克风正被别的应用占用，请关掉它再试",
  NotAllowedError: "录音权限已被禁用，请在系统设置中开启",
};
/** What to do about a microphone that doesn't open; undefined for any other failure. */
export const microphoneFault = (error: unknown) => (error instanceof DOMException ? faults[error.name] : undefined);

/** Whether the app may record. Explains why before the browser asks for the first time, and never fails. */
export async function requestRecordPermission(): Promise<boolean> {
  const state = await microphoneState();
  if (state === "granted") return true;
  if (!isSecureContext) {
    const question = {
      title: "换到安全地址，就能录音",
      text: "手机会提醒一次，下一页告诉你点哪里。",
      confirm: "去看看",
      belongsToPage: true,
    };
    if (await confirmDialog(question)) await openPhoneHelp();
    return false;
  }
  if (!navigator.mediaDevices) {
    showToast("录音权限不可用，请在系统设置中开启");
    return false;
  }
  if (state === "denied") {
    showToast("录音权限已被禁用，请在系统设置中开启");
    return false;
  }
  // Some browsers ask anew each day and never tell that they were answered.
  const isFirst = readStored(explained) !== true;
  const explanation = {
    text: "需要请求您的录音权限,用于跟读功能的评测,如果您拒绝可能无法使用此功能",
    belongsToPage: true,
  };
  if (isFirst && !(await confirmDialog(explanation))) return false;
  try {
    const stream = await navigator.mediaDevices.getUserMedia({ audio: true });
    for (const track of stream.getTracks()) track.stop();
    writeStored(explained, true);
    return true;
  } catch (error) {
    const isRefused = error instanceof DOMException && error.name === "NotAllowedError";
    if (isRefused && (await microphoneState()) !== "denied")
      showToast("您拒绝了录音权限，可能无法使用录音打分相关功能");
    else showToast(microphoneFault(error) ?? "录音权限不可用，请在系统设置中开启");
    return false;
  }
}
