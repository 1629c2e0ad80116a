import type { ProgramLine } from "@velmo/protocol";
import { computed, nextTick, onScopeDispose, reactive, ref, watch } from "vue";
import { showToast } from "../../platform/dialogs";
import { onHide } from "../../platform/pages/hooks";
import { programmePlayer as player } from "../../study/programme";
import type { ReadingFailures } from "../speech";
import type { Study } from "./useStudy";

/** How long she may speak: as long as the line and a breath, but never less or more than somebody needs. */
export const recordingMs = ({ start, end }: Pick<ProgramLine, "start" | "end">) =>
  Math.min(12_000, Math.max(2500, Math.round(1000 * (Math.max(0, end - start) + 1))));

const afterScoreMs = 1500;
const afterFailureMs = 800;
const rates = [1, 1.2, 0.8];

export const shadowingFailures: ReadingFailures = {
  check: ["录音不可用，请检查麦克风权限"],
  open: ["录音启动失败，请重试"],
  record: ["录音失败，请重试"],
  score: ["评分失败，请重试"],
  read: ["评分失败，请重试"],
};

/** A film goes on by itself: a line is heard, she says it, is told how it was, and the next one comes. */
export function useShadowing(study: Study) {
  const { playing } = player;
  const settings = reactive({ playsLine: true, waitSeconds: 1, showsEnglish: true, showsChinese: true });
  const isOn = ref(false);
  /** The line is over; the next one comes in a moment. */
  const isScored = ref(false);
  let newest = 0;

  function stop() {
    newest++;
    isOn.value = isScored.value = false;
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

  /** Says the line and is told how it was. */
  async function say(line: ProgramLine) {
    const before = line.practiceCount;
    await study.reading.toggle();
    const isScored = line.practiceCount > before;
    if (isScored) showToast(`AI评分: ${line.latestScore}分`, "success");
    return isScored;
  }

  async function begin() {
    const mine = ++newest;
    const isOver = () => mine !== newest;
    isOn.value = true;
    let scored = 0;
    for (let place = Math.max(0, playing.line); place < study.lines.length; place++) {
      if (settings.playsLine) {
        await hear(place);
        if (isOver()) return;
        await pause(1000 * settings.waitSeconds);
        if (isOver()) return;
      } else {
        player.goTo(place, false);
        await nextTick(); // the reading of the line before is put away first
        if (isOver()) return;
      }
      const hasScore = await say(study.lines[place]!);
      if (isOver()) return;
      const { failedAt, remark } = study.reading;
      // Without a microphone the next line would fare the same. She has been told why.
      if (failedAt === "check" || failedAt === "open" || !(hasScore || failedAt || remark)) return stop();
      if (hasScore) scored++;
      else if (failedAt && failedAt !== "record") showToast("评分失败，继续下一句");
      isScored.value = true;
      await pause(hasScore ? afterScoreMs : afterFailureMs);
      if (isOver()) return;
      isScored.value = false;
    }
    stop();
    if (scored) showToast("真棒，完成了全部跟读！", "success");
  }

  const isRecording = () => study.reading.status === "recording";
  let enough: ReturnType<typeof setTimeout> | undefined;
  /** A line of her own choice lasts as long as she holds the key. */
  const isHeld = ref(false);
  watch(isRecording, (now) => {
    clearTimeout(enough);
    if (!now) return;
    if (isOn.value) enough = setTimeout(() => isRecording() && study.reading.toggle(), recordingMs(study.current!));
    else if (!isHeld.value) return study.reading.toggle(); // she has let go while the microphone opened
  });
  function hold() {
    if (isOn.value || study.reading.isBusy || !study.current) return;
    isHeld.value = true;
    return say(study.current);
  }
  function letGo() {
    if (!isHeld.value) return;
    isHeld.value = false;
    if (isRecording()) return study.reading.toggle();
  }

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
    settings,
    isOn,
    leave,
    hold,
    letGo,
    /** With a keyboard one press begins and the next one ends. */
    pressKey: () => (isHeld.value ? letGo() : hold()),
    nextRate: () => player.setRate(rates[(rates.indexOf(playing.rate) + 1) % rates.length]!),
    says: computed(() => {
      const { status } = study.reading;
      if (!isOn.value) return "开启影子跟读";
      if (status === "recording") return "我读完了，点击确认评分";
      if (status === "evaluating") return "AI 智能评分中...";
      if (playing.isPlaying) return "正在播放原音...";
      return isScored.value ? "准备下一句..." : `准备跟读，等待 ${settings.waitSeconds}s`;
    }),
    /** The one large button waits for her; otherwise it only says what is going on. */
    isHers: computed(() => !isOn.value || isRecording()),
    press: () => (!isOn.value ? begin() : isRecording() ? study.reading.toggle() : undefined),
  });
}
export type Shadowing = ReturnType<typeof useShadowing>;
