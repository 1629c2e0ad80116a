/*
 * Leads through a text line by line. `load` fetches the lines, finds the one to begin with and
 * says it; `goTo` changes the line and says the new one; `record` starts or stops her own reading,
 * which is scored and stored with the line. Hearing and moving are refused while a reading is
 * under way, so a score stays with the line it was read for.
 */
import { computed, reactive, ref } from "vue";
import { trackEvent } from "../../core/analytics";
import type { MediaPracticeQuery } from "../../core/links";
import { onSignedIn } from "../../core/signedIn";
import { createTaskInteractionTracker } from "../../core/taskInteraction";
import { showToast } from "../../platform/dialogs";
import { onHide, onShow, pageQuery } from "../../platform/pages/hooks";
import { chosenAccent } from "../../study/accent";
import { programmePlayer } from "../../study/programme";
import { spokenParts } from "../../study/spokenParts";
import { useVoice } from "../../study/useVoice";
import { useLinePlace } from "./useLinePlace";
import { useLineReading } from "./useLineReading";
import { useSpokenText } from "./useSpokenText";

/** Line by line: it is said, she says it, and is told how it was. */
export function useFollowPractice() {
  const { id = "" } = pageQuery<MediaPracticeQuery>();
  const { text, lines, storeReading } = useSpokenText(id);
  const { place, begin } = useLinePlace();
  const current = computed(() => lines.value[place.value]);
  const reading = useLineReading({
    current: () => current.value,
    async store(line, practice) {
      // Without a task id the field is left out of what is stored.
      const analyticsTaskId = await tracker.id();
      return storeReading(line, { ...practice, ...(analyticsTaskId && { analyticsTaskId }) });
    },
    saved: (score) => showToast(`测评 ${score} 分`),
    says: {
      check: ["录音不可用，请检查权限或次数", "录音准备超时，请重试"],
      open: ["录音启动失败，请检查权限", "录音启动超时，请重试"],
      record: ["录音失败，请检查权限"],
      score: ["语音评测失败，请重试", "语音评测超时，请重试"],
      read: ["未获得有效评测结果，请重试"],
    },
  });
  const voice = useVoice("句子朗读失败，请重试");

  async function hear() {
    if (reading.isBusy) return showToast("请先结束当前录音或评测");
    programmePlayer.pause();
    // While she listens, the next one comes.
    const { english } = lines.value[place.value + 1] ?? {};
    // Started but not awaited yet, so that the next line can be prepared while this one sounds.
    // The last line has no next one and prepares nothing.
    const said = voice.sayEnglish(current.value!.english);
    if (english) voice.prepare(spokenParts(english, chosenAccent()).map(({ address }) => address));
    await said;
  }
  /** Each line is heard when its turn comes, so that nobody has to look for the key. */
  async function goTo(wanted: number) {
    if (!lines.value[wanted] || wanted === place.value) return;
    if (reading.isBusy) return showToast(reading.status === "evaluating" ? "评测完成后再切换句子" : "请先结束当前录音");
    place.value = wanted;
    await hear();
  }
  async function load() {
    await text.load();
    // Everything below needs a current line; `hear` would fail on an empty text.
    if (!lines.value.length) return;
    // Sets the place before anything is said, otherwise the first line would be heard instead of
    // the one she asked for or left.
    begin(lines.value);
    voice.ahead({ lines: lines.value.map(({ english }) => ({ text: english })) });
    await hear();
  }

  // "reading:ants-on-stilts:1" is the article "ants-on-stilts".
  const contentId = id.replace(/^reading:([^:]+).*$/, "$1");
  const tracker = createTaskInteractionTracker("SHADOWING", contentId, "assessment");
  /** She hasn't touched the microphone yet. */
  const isNew = ref(true);
  async function record() {
    isNew.value = false;
    if (reading.status === "evaluating") return showToast("正在评测，请稍候");
    if (reading.status === "preparing") return showToast("正在准备录音");
    // Ends the recording and no more; the outcome is looked at by the call that began it.
    if (reading.status === "recording") return reading.toggle();
    tracker.input();
    // The count shows whether this try was scored. The reading raises it before it stores the
    // result, so a score that couldn't be sent still finishes the task.
    const before = current.value!.practiceCount;
    await reading.toggle();
    if (current.value!.practiceCount > before) return tracker.finish();
    // Read after the attempt. Failures at "check" or "open" come before there is a recording and
    // aren't counted as a failed assessment.
    const { failedAt } = reading;
    if (failedAt && failedAt !== "check" && failedAt !== "open")
      trackEvent("operation_failed", "SHADOWING", {
        contentId,
        taskId: await tracker.id(),
        errorCode: "ASSESSMENT_FAILED",
      });
  }
  onSignedIn(load);
  onShow(programmePlayer.pause);
  onHide(tracker.pause);

  return reactive({
    text,
    lines,
    place,
    current,
    reading,
    load,
    goTo,
    record,
    isNew,
    score: computed(() => current.value && reading.scoreOf(current.value)),
    isLast: computed(() => place.value >= lines.value.length - 1),
    isSpeaking: voice.playing,
    /** How much of the line has been said. */
    heard: computed(() => {
      // A word at 5 with 3 letters in a line of 16 gives 0.5. Before the first word it is 0, and
      // undefined when nothing plays.
      const { at, length } = voice.saidWord.value ?? { at: 0, length: 0 };
      return voice.playing.value ? (at + length) / current.value!.english.length : undefined;
    }),
    hear: () => (voice.playing.value ? voice.stop() : hear()),
  });
}
