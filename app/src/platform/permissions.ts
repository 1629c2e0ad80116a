import { confirmDialog, showToast } from "./dialogs";

async function microphoneState() {
  try {
    return (await navigator.permissions.query({ name: "microphone" as PermissionName })).state;
  } catch {
    return "prompt"; // this browser only tells by asking
  }
}

/** Whether the app may record. Explains why before the browser asks, and never fails. */
export async function requestRecordPermission(): Promise<boolean> {
  const state = await microphoneState();
  if (state === "granted") return true;
  if (!navigator.mediaDevices) {
    showToast("录音权限不可用，请在系统设置中开启");
    return false;
  }
  if (!(await confirmDialog("需要请求您的录音权限,用于跟读功能的评测,如果您拒绝可能无法使用此功能"))) return false;
  try {
    const stream = await navigator.mediaDevices.getUserMedia({ audio: true });
    for (const track of stream.getTracks()) track.stop();
    return true;
  } catch (error) {
    const refused = error instanceof DOMException && error.name === "NotAllowedError";
    if (!refused) showToast("录音权限不可用，请在系统设置中开启");
    else if (state === "denied" || (await microphoneState()) === "denied")
      showToast("录音权限已被禁用，请在系统设置中开启");
    else showToast("您拒绝了录音权限，可能无法使用录音打分相关功能");
    return false;
  }
}
