/*
 * Runs a practice round from loading its sentences to the last answer. The first showing of the
 * page loads the list, sets the starting place and puts back what a reload broke off. Exercises
 * report through `requests`; their answers change the one reactive `round`, from which the current
 * sentence, the end and the stored progress follow. `answered` guards the count, while `settled`
 * says whether `nextOnceSettled` may move on. Each move raises `generation`, and hiding the page
 * pauses voice and tracking.
 */
import { computed, reactive, ref, shallowRef, toRefs, watch } from "vue";
import { useAppSettingStore } from "../../../core/appSetting";
import { updateBookSentence } from "../../../core/calls/sentences";
import { focusWordSelection, matchFocusCategory } from "../../../core/focusWords";
import { createTaskInteractionTracker } from "../../../core/taskInteraction";
import { useBusy } from "../../../core/useBusy";
import { useLoad } from "../../../core/useLoad";
import { showToast } from "../../../platform/dialogs";
import { isInterrupted } from "../../../platform/modals";
import { onHide, onShow, onUnload, usePage } from "../../../platform/pages/hooks";
import { playSound, prepareSounds } from "../../../platform/sounds";
import { ahead } from "../../../study/ahead";
import { useExitGuard } from "../../../ui/exitGuard";
import { sentencePracticeModes } from "../../practice";
import { openWord } from "../../words";
import { contentWord, wholeSentence, type IsAsked } from "./gaps";
import { forgetRound, keepRound, keptRound } from "./keptRound";
import { englishOf, familiar, type SentencePracticeMode, type SentenceQuestion } from "./question";
import { answerOnce, goOnTo, newRound } from "./round";
import { useKeptReading } from "./useKeptReading";
import { useSentenceVoice } from "./useSentenceVoice";

const quackMs = 650;

export type SentenceRoundPlan = {
  /** Without one there is nothing to practise. */
  mode: SentencePracticeMode | undefined;
  ask: () => Promise<SentenceQuestion[]>;
  /** The place of the first sentence. */
  begin?: number;
  /** Tells sentences without a number apart in the figures of usage. */
  list?: string;
  /**
   * On to the next sentence only after a right answer, or the hint, which costs the point. A reading counts once it is
   * stored.
   */
  settles?: boolean;
};

/** A round through a list of sentences: one after the other, the first answer to each counts. */
export function useSentencePractice({ mode, ask, begin = 0, list = "", settles = false }: SentenceRoundPlan) {
  const setting = useAppSettingStore();
  const page = usePage();
  // These modes speak the sentence as soon as it appears; a fill exercise that must be settled
  // stays silent.
  const isHeardFirst = mode === "listenOrder" || (mode === "fill" && !settles);
  prepareSounds("right", "wrong", "quack");

  const level = ref(mode === "fill" && setting.isSenLevel >= wholeSentence ? wholeSentence : 1);
  // Changed in place throughout, since the watcher and the returned refs hold on to this object.
  const round = reactive(newRound());
  /** Counts the sentences that were shown: each is a new exercise. */
  const generation = ref(0);
  const isShown = ref(false);

  const { reply: questions, state, refusal, load } = useLoad(ask);
  const total = computed(() => questions.value?.length ?? 0);
  const question = computed(() => questions.value?.[round.place]);
  // Undefined means not loaded yet, so that is no end; a loaded but empty list is one.
  const ended = computed(() => questions.value !== undefined && !question.value);
  const isActive = computed(() => isShown.value && question.value !== undefined && !isInterrupted());

  // What she wants to work on now; the settings lie on another page.
  const selection = [...focusWordSelection.value];
  const isFocus: IsAsked = (token) => matchFocusCategory(token, selection) !== undefined;
  /** A sentence without such words asks for the one that carries its meaning. */
  const standsOut = computed((): IsAsked | undefined => {
    // Undefined leaves the choice to `gapLine`: tokens with an `id`, or else the first word.
    if (!question.value || question.value.favorite) return undefined;
    if (question.value.detail.some(isFocus)) return isFocus;
    const asked = contentWord(question.value);
    // Compares the token itself, not its text, so the same word elsewhere in the sentence isn't
    // asked for.
    return asked && ((token) => token === asked);
  });

  function start(from: number) {
    // Keeps the start within the list: 12 of 10 sentences begins at 9, and an empty list at 0.
    Object.assign(round, newRound(Math.max(0, Math.min(from, total.value - 1))));
    generation.value++;
  }
  /** A round that a reload broke off goes on where it was. */
  function goOn() {
    const kept = keptRound(page.key);
    // A place equal to the total is valid: the round was over, and stays so after the reload.
    if (!kept || kept.place > total.value) return;
    const { visit: _, ...at } = kept;
    // `settled` and `isHinted` aren't kept and stay false, so a sentence answered before the
    // reload may have to be settled again, but can't count twice.
    Object.assign(round, at);
  }
  async function open() {
    await load();
    if (!questions.value) return;
    ahead({ lines: questions.value.map((one) => ({ text: englishOf(one) })) });
    start(begin);
    // Must follow `start`, which resets the round, with no await between: the watcher below runs
    // later, so the zeroed round can't overwrite the kept one before it is read.
    goOn();
    if (isHeardFirst) await sayCurrent();
  }
  watch(round, ({ place, firstRight, needsWork, skipped, answered }) =>
    keepRound({ visit: page.key, place, firstRight, needsWork, skipped, answered }),
  );

  // Without an id, list and place make the name: list "12:3" at place 4 gives "12:3:4".
  const contentId = () => String(question.value?.id || [list, round.place].join(":"));
  const { say, quiet, pause } = useSentenceVoice(contentId);
  const sayCurrent = async () => question.value && isShown.value && (await say(englishOf(question.value)));

  const tracker = shallowRef<ReturnType<typeof createTaskInteractionTracker>>();
  let tracked = "";
  function answer(isRight: boolean) {
    // Later answers to the same sentence end here and reach neither the counts nor the tracker.
    if (!answerOnce(round, isRight)) return;
    const now = `${contentId()}:${mode}`;
    // A new sentence gets its own tracker, once the old one is paused.
    if (now !== tracked) {
      tracker.value?.pause();
      tracker.value = createTaskInteractionTracker(
        "SENTENCE_STUDY",
        contentId(),
        `practice_${sentencePracticeModes[mode!]}`,
      );
    }
    tracked = now;
    tracker.value!.input();
    if (isRight) tracker.value!.finish();
  }

  async function skip() {
    quiet();
    // After the last sentence the place equals the total, so `question` is undefined, the round
    // has ended and nothing is spoken.
    goOnTo(round, round.place + 1);
    generation.value++;
    if (isHeardFirst) await sayCurrent();
  }
  // What couldn't be scored fairly is no answer, and the reading is over all the same.
  const next = async () => (round.answered || mode === "speak") && (await skip());
  async function hint() {
    if (round.settled || !question.value) return;
    // Counts as needing work unless an answer came before; a right answer after the hint no longer
    // changes that.
    answer(false);
    round.settled = round.isHinted = true;
    if (mode === "speak" || mode === "listenOrder") await sayCurrent();
  }
  const nextOnceSettled = async () => (round.settled ? await skip() : showToast("请先完成当前练习"));
  async function again() {
    quiet();
    start(0);
    if (mode === "listenOrder") await sayCurrent();
  }

  const { busy: markingFamiliar, busily } = useBusy();
  const canMarkFamiliar = computed(() => question.value?.record !== undefined);
  const markFamiliar = () =>
    busily(async () => {
      // Held on to across the await, so the mark goes to this sentence even if she has moved on
      // meanwhile.
      const marked = question.value;
      if (!marked?.record || marked.type === familiar) return;
      try {
        await updateBookSentence({ ...marked.record, enContent: marked.enContent, familiarType: familiar });
        // Set only after the call has succeeded; a failure leaves the sentence unmarked, to be
        // tried again.
        marked.type = familiar;
        showToast("已标熟");
      } catch (error) {
        console.warn(error);
        showToast("标熟失败，请重试");
      }
    });

  const reading = useKeptReading(question, isShown, (score) => {
    // Only readings of kept sentences get here. Where settling is required, 60 or more is a right
    // answer; a lower score counts against her, yet settles the sentence too.
    if (settles) answer(score >= 60);
    round.settled = true;
  });

  // Starts one interval below zero, so that even a tap right after the page has loaded quacks.
  let quackedAt = -quackMs;
  function mascotTap() {
    if (performance.now() - quackedAt < quackMs) return;
    quackedAt = performance.now();
    playSound("quack", 0.45);
  }

  useExitGuard("practice", () => total.value > 0 && !ended.value);
  onShow(async () => {
    const isFirst = !isShown.value && !questions.value;
    // Comes before `open`, because `sayCurrent` is silent while the page isn't shown.
    isShown.value = true;
    if (isFirst) await open();
  });
  function rest() {
    isShown.value = false;
    pause();
    tracker.value?.pause();
  }
  onHide(rest);
  onUnload(() => {
    rest();
    // Leaving the page for good drops its progress.
    forgetRound(page.key);
  });

  /** What every exercise may ask for: `v-on="round.requests"`. */
  const requests = {
    onCorrect: () => answer(true),
    onWrong: () => answer(false),
    // Runs at every check, not just the first, so a corrected answer settles the sentence without
    // changing its count.
    answerChecked(isRight: boolean) {
      quiet();
      if (isRight) round.settled = true;
      else if (settles && !round.settled) showToast("再试一次，或查看提示");
    },
    next,
    skip,
    markFamiliar,
    mascotTap,
    playSentenceAudio: say,
    clickWord({ word }: { word: string }) {
      quiet();
      openWord(word);
    },
  };

  // `toRefs` keeps the round's fields linked to it; spread directly, they would stay at their
  // first values.
  return reactive({
    mode,
    level,
    ...toRefs(round),
    total,
    question,
    state,
    refusal,
    ended,
    generation,
    isActive,
    standsOut,
    ...reading,
    canMarkFamiliar,
    markingFamiliar,
    requests,
    hint,
    nextOnceSettled,
    load: open,
    again,
    mascotTap,
  });
}
export type SentencePractice = ReturnType<typeof useSentencePractice>;
