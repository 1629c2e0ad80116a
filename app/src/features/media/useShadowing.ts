import type { ProgramLine } from "@velmo/protocol";
import { computed, onScopeDispose, reactive, ref, watch } from "vue";
import { showToast } from "../../platform/dialogs";
import { onHide } from "../../platform/pages/hooks";
import { programmePlayer as player } from "../../study/programme";
import type { Study } from "./useStudy";

/** How long she may speak: as long as the line and a breath, but never less or more than somebody needs. */
export const recordingMs = ({ start, end }: Pick<ProgramLine, "start" | "end">) =>
  Math.min(12_000, Math.max(2500, Math.round(1000 * (Math.max(0, end - start) + 1))));

const afterScoreMs = 1500;
const afterFailureMs = 800;

/** A film goes on by itself: a line is heard, she says it, is told how it was, and the next one comes. */
export function useShadowing(study: Study) {
  const { playing } = player;
  const settings = reactive({ playsLine: true, waitSeconds: 1, showsEnglish: true, showsChinese: true });
  const isOn = ref(false);
  const isWaiting = ref(false);
  let newest = 0;

  function stop() {
    newest++;
    isOn.value = isWaiting.value = false;
  }
  const pause = (ms: number) => new Promise((resolve) => setTimeout(resolve, ms));
  function hear(place: number) {
    if (!playing.byLine) player.setByLine(true);
    player.setLoops(false);
    player.goTo(place, true);
    return new Promise<void>((resolve) => {
      const end = watch(
        () => playing.isLineOver || !isOn.value,
        (isOver) => {
          if (!isOver) return;
          end();
          resolve();
        },
      );
    });
  }

  async function begin() {
    const mine = ++newest;
    const isOver = () => mine !== newest;
    isOn.value = true;
    let scored = 0;
    for (let place = Math.max(0, playing.line); place < study.lines.length; place++) {
      const line = study.lines[place]!;
      if (settings.playsLine) {
        await hear(place);
        if (isOver()) return;
        isWaiting.value = true;
        await pause(1000 * settings.waitSeconds);
        if (isOver()) return;
        isWaiting.value = false;
      } else player.goTo(place, false);
      const before = line.practiceCount;
      await study.reading.toggle();
      if (isOver()) return;
      const isScored = line.practiceCount > before;
      // No microphone, no network: she has been told, and the next line would fare the same.
      if (!isScored && !study.reading.remark) return stop();
      if (isScored) scored++;
      if (isScored) showToast(`AI评分: ${line.latestScore}分`, "success");
      await pause(isScored ? afterScoreMs : afterFailureMs);
      if (isOver()) return;
    }
    stop();
    if (scored) showToast("真棒，完成了全部跟读！", "success");
  }

  const isRecording = () => study.reading.status === "recording";
  let enough: ReturnType<typeof setTimeout> | undefined;
  watch(isRecording, (now) => {
    clearTimeout(enough);
    if (now && isOn.value)
      enough = setTimeout(() => isRecording() && study.reading.toggle(), recordingMs(study.current!));
  });
  async function leave() {
    const wasRecording = isRecording();
    stop();
    player.pause();
    showToast("已退出自动跟读");
    if (wasRecording) await study.reading.toggle(); // what she has said is scored all the same
  }
  onHide(stop);
  onScopeDispose(() => {
    stop();
    clearTimeout(enough);
  });

  return reactive({
    ...{ settings, isOn, leave },
    says: computed(() => {
      const { status } = study.reading;
      if (!isOn.value) return "开启影子跟读";
      if (status === "recording") return "我读完了，点击确认评分";
      if (status === "evaluating") return "AI 智能评分中...";
      return isWaiting.value || status === "preparing" ? `准备跟读，等待 ${settings.waitSeconds}s` : "正在播放原音...";
    }),
    /** The one large button waits for her; otherwise it only says what is going on. */
    isHers: computed(() => !isOn.value || isRecording()),
    press: () => (!isOn.value ? begin() : isRecording() ? study.reading.toggle() : undefined),
  });
}
export type Shadowing = ReturnType<typeof useShadowing>;
