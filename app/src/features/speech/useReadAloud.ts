import { computed, onScopeDispose, ref, shallowRef } from "vue";
import { ApiError } from "../../core/ApiError";
import { showMessageToast } from "../../core/showMessageToast";
import { showToast } from "../../platform/dialogs";
import { online } from "../../platform/network";
import { microphoneFault } from "../../platform/permissions";
import { openRecorder, RecorderBusy, RecorderSilent, type Recorder, type Recording } from "../../platform/recorder";
import { playSound } from "../../platform/sounds";
import { silence } from "../../study/useVoice";
import { getRecordEvalAccess } from "./access";
import { evaluateSpeech } from "./evaluateSpeech";
import { firstToWorkOn, isGood, scoredWordOf, scoreLineOf, type SentenceEvalScore } from "../../study/score";

export type RecordStatus = "idle" | "preparing" | "recording" | "evaluating";

/** The steps from asking whether she may record to reading her score. */
type Step = "check" | "open" | "record" | "score" | "read";
type Failures = Record<Step, [failed: string, late?: string]>;
const failures: Failures = {
  check: ["录音未能开始，请重试"],
  open: ["录音未能开始，请重试", "录音启动超时，请重试"],
  record: ["录音失败，请重试"],
  score: ["未能完成评测，请再读一次"],
  read: ["未能完成评测，请再读一次"],
};
export type ReadingFailures = Partial<Failures>;

type Asked = {
  text: () => string;
  isWord: () => boolean;
  /** How a single word is meant to be read. */
  phonetic: () => string;
  /** The page will want to play the recording again on another day. */
  keep?: () => boolean;
  /** Takes a recording over, before it is scored: whoever does so plays it again, and forgets it in the end. */
  recorded?: (recording: Recording) => void;
  /** What is said when a step fails, or takes too long, where a page has words of its own. */
  says?: ReadingFailures;
  /** Only hears of what she has really read. */
  scored: (score: SentenceEvalScore) => void;
};

/** Long enough for who reads slowly; nobody waits for a forgotten microphone. */
const mostSeconds = (text: string) => Math.min(60, 8 + 1.5 * text.split(/\s+/).length);

const enoughTries = 3;
const littleHeard = 20;
const overallOf = (score: SentenceEvalScore | undefined) => score?.scoreInfo[0] ?? 0;

/** The way from a tap on the record button to a score, the same wherever something is read aloud. */
export function useReadAloud(asked: Asked) {
  const recordStatus = ref<RecordStatus>("idle");
  const score = shallowRef<SentenceEvalScore>();
  /** What the scorer has to say beside the figures: too soft, another text. */
  const remark = ref("");
  /** Her sounds one by one; nothing when silence, noise or another text was heard. */
  const marks = computed(() => (remark.value && overallOf(score.value) < littleHeard ? undefined : score.value));
  const tries = ref(0);
  /** It can be done better. Who has tried several times may go on. */
  const asksAgain = computed(() => score.value !== undefined && !isGood(score.value) && tries.value < enoughTries);
  /** The one thing to do better next time; a remark says it already. */
  const lesson = computed(() => (score.value && !remark.value ? firstToWorkOn(score.value.scoreDetail) : undefined));
  /** Where the learner can be heard. */
  const replay = computed(() => score.value?.url || score.value?.audioUrl);
  /** Where the last try ended without a score; she has been told why. */
  const failedAt = ref<Step>();
  const recorder = shallowRef<Recorder>();
  const levels = computed(() => recorder.value?.levels ?? []);
  let recording: Recording | undefined;
  let newest = 0;

  /** What is under way belongs to nobody any more: another text, a hidden page. */
  function giveUp() {
    newest++;
    recorder.value?.cancel();
    recorder.value = undefined;
    recordStatus.value = "idle";
  }
  function clear(known?: SentenceEvalScore) {
    giveUp();
    recording?.forget();
    recording = undefined;
    score.value = known;
    remark.value = "";
    tries.value = 0;
  }
  onScopeDispose(clear);

  async function start() {
    if (recordStatus.value !== "idle") return;
    const mine = ++newest;
    const isOver = () => mine !== newest;
    recordStatus.value = "preparing";
    failedAt.value = undefined;
    silence();
    let step: Step = "check";
    try {
      if ((await getRecordEvalAccess(asked.isWord() ? "type_test" : "type_sentence")) !== "allowed") {
        if (isOver()) return;
        recordStatus.value = "idle";
        failedAt.value = step;
        return;
      }
      if (isOver()) return;
      step = "open";
      // The microphone listens before the sound that invites her to speak, so that no first letter is lost.
      const opened = await openRecorder();
      if (isOver()) return opened.cancel();
      recorder.value = opened;
      playSound("ding");
      await new Promise((resolve) => setTimeout(resolve, 100));
      if (isOver()) return;
      score.value = undefined;
      remark.value = "";
      recordStatus.value = "recording";

      step = "record";
      const made = await opened.record(mostSeconds(asked.text()));
      if (isOver()) return made?.forget();
      recorder.value = undefined;
      if (!made) {
        recordStatus.value = "idle"; // the phone was put away
        return;
      }
      recording?.forget();
      recording = undefined;
      if (asked.recorded) asked.recorded(made);
      else recording = made;
      recordStatus.value = "evaluating";

      step = "score";
      const { result, replayUrl, stAudioUrl } = await evaluateSpeech(
        asked.text(),
        asked.phonetic(),
        made,
        asked.keep?.(),
      );
      if (isOver()) return;
      step = "read";
      if (!result.words?.length) throw new Error("a result without words");
      score.value = {
        scoreInfo: scoreLineOf(result),
        scoreDetail: result.words.map(scoredWordOf),
        url: replayUrl,
        audioUrl: stAudioUrl,
      };
      remark.value = result.message ?? "";
      tries.value++;
      recordStatus.value = "idle";
      playSound(isGood(score.value) ? "highScore" : "lowScore");
      // Silence, noise and another text say nothing of how well she reads.
      if (!remark.value || isGood(score.value)) asked.scored(score.value);
    } catch (error) {
      if (isOver()) return;
      giveUp();
      failedAt.value = step;
      if (error instanceof RecorderBusy) return showToast("上一段录音正在结束，请重试");
      if (error instanceof ApiError && (error.isRefusal || error.isNeedLogin)) return showMessageToast(error);
      const isLate = error instanceof RecorderSilent || (error instanceof ApiError && error.isLate);
      const [failed, late = failed] = asked.says?.[step] ?? failures[step];
      showToast(microphoneFault(error) ?? (online.value ? (isLate ? late : failed) : "网络断开了，连上网络再读"));
    }
  }

  return {
    recordStatus,
    score,
    marks,
    asksAgain,
    remark,
    levels,
    failedAt,
    lesson,
    replay,
    start,
    stop: () => recorder.value?.stop(),
    giveUp,
    /** Makes ready for another text, with the score that it has already. */
    clear,
  };
}
export type ReadAloud = ReturnType<typeof useReadAloud>;
