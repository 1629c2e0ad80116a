import { onScopeDispose, ref, watch } from "vue";
import { HandwritingPlugin, type ModelFailure } from "../platform/handwriting/HandwritingPlugin";
import { online } from "../platform/network";
import { onShow } from "../platform/pages/hooks";

const failures: Record<ModelFailure, string> = {
  unavailable: "这个浏览器不能识别手写，请改用键盘",
  network: "手写模型下载不了，请检查网络后重试",
  timeout: "手写模型下载超时，请换个网络后重试",
  "download-failed": "手写模型下载失败，请重试",
};

// One model serves all pads: the next one finds it as the last one left it.
const model = ref<"checking" | "downloading" | "ready" | "error">("checking");
const progress = ref(0);
const modelError = ref("");
let underWay: Promise<void> | undefined;

async function makeReady() {
  if (model.value !== "ready") model.value = "checking";
  modelError.value = "";
  let answer = await HandwritingPlugin.checkDigitalInkModelByJs();
  if (answer === "missing") {
    progress.value = 0;
    model.value = "downloading";
    answer = await HandwritingPlugin.prepareDigitalInkByJs((share) => (progress.value = share));
  }
  if (answer === "ready") model.value = "ready";
  else {
    modelError.value = failures[answer];
    model.value = "error";
  }
}
const prepareModel = () => (underWay ??= makeReady().finally(() => (underWay = undefined)));

/** The model that reads handwriting: fetched when the first pad opens, and again when that failed and there is hope. */
export function useHandwritingModel() {
  void prepareModel();
  const again = () => model.value === "error" && void prepareModel();
  onShow(again);
  const stop = watch(online, (isOnline) => isOnline && again());
  onScopeDispose(stop);
  return { model, progress, modelError, prepareModel };
}
