import { computed, reactive, ref, shallowRef, watch } from "vue";
import { useAppSettingStore } from "../../../core/appSetting";
import { updateBookSentence } from "../../../core/calls/sentences";
import { focusWordSelection, matchFocusCategory } from "../../../core/focusWords";
import { createTaskInteractionTracker } from "../../../core/taskInteraction";
import { useBusy } from "../../../core/useBusy";
import { useLoad } from "../../../core/useLoad";
import { showToast } from "../../../platform/dialogs";
import { topModal } from "../../../platform/modals";
import { onHide, onShow, onUnload, usePage } from "../../../platform/pages/hooks";
import { playSound, prepareSounds } from "../../../platform/sounds";
import { ahead } from "../../../study/ahead";
import { saveFavoriteReading, type FavoriteEvaluation } from "../../../study/favoriteSentences";
import { useExitGuard } from "../../../ui/exitGuard";
import type { ReadQuestion } from "../../speech";
import { openWord } from "../../words";
import { contentWord, wholeSentence, type IsAsked } from "./gaps";
import { forgetRound, keepRound, keptRound } from "./keptRound";
import {
  englishOf,
  familiar,
  sentencePracticeModes,
  type SentencePracticeMode,
  type SentenceQuestion,
} from "./question";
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
  const isHeardFirst = mode === "listenOrder" || (mode === "fill" && !settles);
  prepareSounds("right", "wrong", "quack");

  const level = ref(mode === "fill" && setting.isSenLevel >= wholeSentence ? wholeSentence : 1);
  const place = ref(0);
  const firstRight = ref(0);
  const needsWork = ref(0);
  /** Left without an answer. */
  const skipped = ref(0);
  const answered = ref(false);
  const settled = ref(false);
  const isHinted = ref(false);
  /** Counts the sentences that were shown: each is a new exercise. */
  const generation = ref(0);
  const isShown = ref(false);

  const { reply: questions, state, refusal, load } = useLoad(ask);
  const total = computed(() => questions.value?.length ?? 0);
  const question = computed(() => questions.value?.[place.value]);
  const ended = computed(() => questions.value !== undefined && !question.value);
  const isActive = computed(() => isShown.value && question.value !== undefined && !topModal());

  // What she wants to work on now; the settings lie on another page.
  const selection = [...focusWordSelection.value];
  const isFocus: IsAsked = (token) => matchFocusCategory(token, selection) !== undefined;
  const hasFocus = computed(() => questions.value?.some(({ detail }) => detail.some(isFocus)));
  /** Until she has words to work on, each sentence asks for one that carries its meaning. */
  const standsOut = computed((): IsAsked | undefined => {
    if (!question.value || question.value.favorite) return undefined;
    if (hasFocus.value) return isFocus;
    const asked = contentWord(question.value);
    return asked && ((token) => token === asked);
  });

  /** Past the sentences that hold none of her words, so that each one has something to write. */
  function onward(from: number) {
    const isEmpty = ({ favorite, detail }: SentenceQuestion) => !favorite && !detail.some(isFocus);
    if (mode !== "fill" || level.value >= wholeSentence || !hasFocus.value) return from;
    while (questions.value![from] && isEmpty(questions.value![from]!)) from++;
    return from;
  }
  function start(from: number) {
    const wanted = Math.max(0, Math.min(from, total.value - 1));
    const first = onward(wanted);
    place.value = first < total.value ? first : wanted;
    firstRight.value = needsWork.value = skipped.value = 0;
    answered.value = settled.value = isHinted.value = false;
    generation.value++;
  }
  /** A round that a reload broke off goes on where it was. */
  function goOn() {
    const kept = keptRound(page.key);
    if (!kept || kept.place > total.value) return;
    place.value = kept.place;
    firstRight.value = kept.firstRight;
    needsWork.value = kept.needsWork;
    skipped.value = kept.skipped;
    answered.value = kept.answered;
  }
  async function open() {
    await load();
    if (!questions.value) return;
    ahead({ lines: questions.value.map((one) => ({ text: englishOf(one) })) });
    start(begin);
    goOn();
    if (isHeardFirst) await sayCurrent();
  }
  watch([place, firstRight, needsWork, skipped, answered], () =>
    keepRound({
      visit: page.key,
      place: place.value,
      firstRight: firstRight.value,
      needsWork: needsWork.value,
      skipped: skipped.value,
      answered: answered.value,
    }),
  );

  const contentId = () => String(question.value?.id || [list, place.value].join(":"));
  const { say, quiet, pause } = useSentenceVoice(contentId);
  const sayCurrent = async () => question.value && isShown.value && (await say(englishOf(question.value)));

  const tracker = shallowRef<ReturnType<typeof createTaskInteractionTracker>>();
  let tracked = "";
  function answer(isRight: boolean) {
    if (answered.value) return;
    answered.value = true;
    if (isRight) firstRight.value++;
    else needsWork.value++;
    const now = `${contentId()}:${mode}`;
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
    if (!answered.value) skipped.value++;
    answered.value = settled.value = isHinted.value = false;
    generation.value++;
    place.value = onward(place.value + 1);
    if (isHeardFirst) await sayCurrent();
  }
  // What couldn't be scored fairly is no answer, and the reading is over all the same.
  const next = async () => (answered.value || mode === "speak") && (await skip());
  async function hint() {
    if (settled.value || !question.value) return;
    answer(false);
    settled.value = isHinted.value = true;
    if (mode === "speak" || mode === "listenOrder") await sayCurrent();
  }
  const nextOnceSettled = async () => (settled.value ? await skip() : showToast("请先完成当前练习"));
  async function again() {
    quiet();
    start(0);
    if (mode === "listenOrder") await sayCurrent();
  }

  const { busy: markingFamiliar, busily } = useBusy();
  const canMarkFamiliar = computed(() => question.value?.record !== undefined);
  const markFamiliar = () =>
    busily(async () => {
      const marked = question.value;
      if (!marked?.record || marked.type === familiar) return;
      try {
        await updateBookSentence({ ...marked.record, enContent: marked.enContent, familiarType: familiar });
        marked.type = familiar;
        showToast("已标熟");
      } catch (error) {
        console.warn(error);
        showToast("标熟失败，请重试");
      }
    });

  /** The question as the read-aloud exercise takes it. A change of the mark alone doesn't begin the reading anew. */
  const readQuestion = computed((): ReadQuestion | undefined => {
    const read = question.value;
    return (
      read && {
        get type() {
          return read.type;
        },
        source: read.favorite?.source,
        sentence: { enContent: read.enContent, cnContent: read.meaning, detail: read.detail as never },
      }
    );
  });
  /** How well she reads a sentence from a film is kept with it. */
  const saving = shallowRef<SentenceQuestion>();
  async function keepReading(result: FavoriteEvaluation) {
    const read = question.value;
    if (!read?.favorite || saving.value === read) return;
    saving.value = read;
    const isHere = () => question.value === read && isShown.value;
    try {
      const isSaved = await saveFavoriteReading(read.favorite, result);
      if (!isHere()) return;
      if (settles) answer((result.scoreInfo?.[0] ?? 0) >= 60);
      settled.value = true;
      if (isSaved) showToast("评测结果已保存", "success");
    } catch (error) {
      console.warn(error);
      if (isHere()) showToast("评测结果保存失败，请重试");
    } finally {
      if (saving.value === read) saving.value = undefined;
    }
  }

  let quackedAt = -quackMs;
  function mascotTap() {
    if (performance.now() - quackedAt < quackMs) return;
    quackedAt = performance.now();
    playSound("quack", 0.45);
  }

  useExitGuard("practice", () => total.value > 0 && !ended.value);
  onShow(async () => {
    const isFirst = !isShown.value && !questions.value;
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
    forgetRound(page.key);
  });

  /** What every exercise may ask for: `v-on="round.requests"`. */
  const requests = {
    onCorrect: () => answer(true),
    onWrong: () => answer(false),
    answerChecked(isRight: boolean) {
      quiet();
      if (isRight) settled.value = true;
      else if (settles && !settled.value) showToast("再试一次，或查看提示");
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

  return reactive({
    mode,
    level,
    place,
    total,
    question,
    state,
    refusal,
    ended,
    firstRight,
    needsWork,
    skipped,
    generation,
    isActive,
    standsOut,
    readQuestion,
    keepReading,
    isSaving: computed(() => saving.value !== undefined && saving.value === question.value),
    canMarkFamiliar,
    markingFamiliar,
    requests,
    settled,
    isHinted,
    hint,
    nextOnceSettled,
    load: open,
    again,
    mascotTap,
  });
}
export type SentencePractice = ReturnType<typeof useSentencePractice>;
