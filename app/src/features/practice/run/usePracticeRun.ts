import type { FeatureCode, WordRow } from "@velmo/protocol";
import { computed, provide, reactive, ref, watch, type Ref } from "vue";
import { commitWordReview } from "../../../core/scoreSubmitQueue";
import { ApiError } from "../../../core/ApiError";
import { notNewAnyMore } from "../../../core/calls/words";
import { noteMistake } from "../../../core/mistakes";
import { handedWords } from "../../../study/handedWords";
import { links } from "../../../core/links";
import { hasToken } from "../../../core/session";
import { showToast } from "../../../platform/dialogs";
import { isInterrupted } from "../../../platform/modals";
import { online } from "../../../platform/network";
import { onHide, onShow, onUnload, usePage } from "../../../platform/pages/hooks";
import { getCurrentPage, navigateBack, preparePage } from "../../../platform/pages/stack";
import { prepareZolu } from "../../../ui/art";
import { useExitGuard } from "../../../ui/exitGuard";
import { ahead } from "../../../study/ahead";
import { grownBy, growthOf, shownGrowth } from "../../../study/growth";
import { cutAtFirst } from "../../words";
import { cutOfCards } from "../exercises/exercise";
import type { Material, PracticeWordEntry } from "../question";
import { useWordTestRecorder } from "../useWordTestRecorder";
import { exerciseRequests } from "./exerciseRequests";
import { forgetRun, keepRun, keptRun } from "./keptRun";
import { useCardBookRun } from "./useCardBookRun";
import { useMovingOn } from "./useMovingOn";
import { usePracticeVoice } from "./usePracticeVoice";
import { askableWords, needsLogin, useQuestions } from "./useQuestions";

type Plan<Note extends object> = {
  /** Stands in the report. */
  title: string;
  /** The stage that an answer belongs to now ("" for one that isn't reported), and those that every word gets. */
  stage: (note: Note) => string;
  stages: () => readonly string[];
  /** What a question of this run can't do without. */
  needs?: () => readonly Material[];
  feature?: (query: Record<string, string>) => FeatureCode;
  /** Where the words come from when the address names none. */
  askWords?: (query: Record<string, string>) => Promise<{ list: WordRow[] }>;
  /** What the page has to remember of the word on the screen. It goes with the word and outlives a reload. */
  note: () => Note;
  /** After a reload the run goes on with the next word when this one is over. */
  isOver?: (note: Note) => boolean;
  /** The word is left, whichever way: the last moment to hand over what was answered. */
  leaves?: (note: Note, quits?: boolean) => void;
  /** In a run through a card book no word is left unsaved, and none is jumped over. What the learner is told then. */
  inSession: { unsaved: string; inOrder: string };
  /** A question is seen: for the first time, or again when the learner comes back to the page. */
  prompt: () => unknown;
};

/**
 * A run through a list of words, for every practice page: which word is asked, its question, what was answered.
 * The page decides what an answer is worth and when it moves on. `PracticeFrame` shows it.
 *
 * Give the exercise `:key="run.visit"`, `:active="run.isActive"` and `v-on="run.requests"`, and hand the star of a
 * word to `run.commit`.
 */
export function usePracticeRun<Note extends object>(plan: Plan<Note>) {
  const page = usePage();
  const query = ref<Record<string, string>>(page.query);
  const words = ref<PracticeWordEntry[]>([]);
  const place = ref(0);
  const note = ref(plan.note()) as Ref<Note>;
  const answered = ref<number[]>([]);
  const ended = ref(false);
  const isShown = ref(false);
  const word = computed(() => words.value[place.value]);
  const { movesOn, hasJustMoved, soon, stay } = useMovingOn();
  const cardBook = useCardBookRun({
    wordId: () => word.value!.wordId,
    visit: () => visit.value,
    unsaved: plan.inSession.unsaved,
    stay,
  });

  const recorder = useWordTestRecorder({
    title: plan.title,
    word: () => word.value,
    stage: () => plan.stage(note.value),
    stages: plan.stages,
    ended: () => ended.value,
  });

  /** The words in the order of practice; false when there are none. */
  async function findWords() {
    const asked = keptQuery ?? recorder.configure(page.query);
    if (!asked) return false;
    const options = await cardBook.prepare(asked);
    if (!options) return false;
    query.value = options;
    const ids = handedWords(options);
    const start = Number(options.index ?? 0) % (ids.length || 1) || 0;
    const wordIds = [...ids.slice(start), ...ids.slice(0, start)].join("|");
    const { list } = await (plan.askWords && !wordIds
      ? plan.askWords(options)
      : // In a run through a card book each word has its turn, if only to be skipped.
        askableWords(wordIds, ids.length, cardBook.active.value ? [] : needs()));
    words.value = recorder
      .prepare(cardBook.orderWords(list))
      .map(({ wordId, word, collect, studyType }) => ({ wordId, word, collect, studyType }));
    ahead({ words: words.value.map((entry) => entry.word) });
    voice.prepareWords(list);
    if (words.value.length) return true;
    // Words without a sentence have been told of.
    if (!ids.length || !needs().includes("sentence")) showToast("暂无复习内容");
    soon(leaves, 500);
    return false;
  }

  /** Unless she has left it herself by then. */
  const leaves = () => getCurrentPage() === page && navigateBack();

  /** A run that a reload broke off goes on where it was. How far it came in a card book is the server's to say. */
  let keptQuery: Record<string, string> | undefined;
  function goOn() {
    const kept = keptRun<Note>(page.key);
    if (!kept || !recorder.resume(kept.reportId)) return;
    if (kept.query.cardSessionId) return void (keptQuery = kept.query);
    query.value = kept.query;
    words.value = kept.words;
    answered.value = kept.answered;
    place.value = kept.place;
    note.value = kept.note;
    if (plan.isOver?.(kept.note)) advance();
    // Where there is no report, nothing is left to be shown.
    if (ended.value && !plan.stages().length) soon(leaves, 500);
  }

  const needs = () => plan.needs?.() ?? [];
  const questions = useQuestions({ words, place, needs, findWords });
  const { question, failure, visit } = questions;
  /** Answered right: she sees their plants grow. */
  const grown = reactive(new Set<number>());
  provide(
    shownGrowth,
    computed(() => {
      const asked = question.value;
      return asked && (grown.has(asked.wordId) ? grownBy(growthOf(asked)) : growthOf(asked));
    }),
  );

  provide(cutOfCards, ref(cutAtFirst()));

  async function open() {
    stay();
    voice.stop();
    cardBook.begin();
    if (!(await questions.open())) return;
    // The run may end without a network.
    void preparePage(links.practiceReport());
    prepareZolu("happy", "waving", "sad", "peeking-happy", "peeking-sad");
  }
  function fail(text: string) {
    stay();
    questions.fail(text);
  }

  const voice = usePracticeVoice(() => question.value);
  watch([question, isShown], () => question.value && isShown.value && plan.prompt());

  /** The question can be answered: nothing lies over it, and nobody looks elsewhere. */
  const isActive = computed(() => isShown.value && question.value !== undefined && !isInterrupted());
  watch(isActive, (active) => active || stay());

  function advance() {
    plan.leaves?.(note.value);
    if (place.value + 1 >= words.value.length) {
      ended.value = true; // the last word stays as it was answered until the report is there
      if (!plan.stages().length) showToast("已经全部完成🍄");
      return;
    }
    place.value++;
    note.value = plan.note();
  }
  /** To the next word, or to the end. */
  async function next() {
    stay();
    if (cardBook.active.value && !(await cardBook.mayLeave(() => plan.leaves?.(note.value)))) return;
    advance();
    if (!ended.value) await open();
  }
  async function turnTo(there: number) {
    place.value = there;
    note.value = plan.note();
    ended.value = false;
    await open();
  }
  async function goTo(there: number) {
    if (cardBook.active.value) {
      if (there > place.value) return showToast(plan.inSession.inOrder);
    } else plan.leaves?.(note.value);
    await turnTo(there);
  }
  /** Back to the word before. The one on the screen has yet to be answered: it is asked again, from its beginning. */
  const previous = () => turnTo(place.value - 1);

  /** Hands the word's star over, once in a run. */
  function commit(star: number) {
    const { wordId } = word.value!;
    if (answered.value.includes(wordId)) return;
    if (star >= 3) grown.add(wordId);
    if (cardBook.active.value) return void cardBook.earn(star);
    answered.value.push(wordId);
    if (star < 3) recorder.mended();
    commitWordReview({
      analyticsFeatureCode: plan.feature?.(query.value) ?? "INTEGRATED_PRACTICE",
      bookId: query.value.bookId ?? "",
      wordId,
      star,
      isNew: question.value?.repetition === 0,
    });
    notNewAnyMore(wordId).catch(noteMistake);
  }

  /** After the end: the report, or back when there is none. */
  async function close() {
    if (!(await recorder.open())) navigateBack();
  }

  watch(
    [words, place, note, answered],
    () => {
      if (!words.value.length) return;
      keepRun({
        visit: page.key,
        reportId: recorder.reportId(),
        query: query.value,
        words: words.value,
        place: place.value,
        note: note.value,
        answered: answered.value,
      });
    },
    { deep: true },
  );

  // A question that a lost network kept back comes with its return.
  watch(online, () => {
    if (online.value && isShown.value && failure.value instanceof ApiError && !needsLogin(failure.value)) void open();
  });

  useExitGuard("practice", () => words.value.length > 0 && !ended.value);
  onShow(async () => {
    isShown.value = true;
    if (!visit.value) goOn();
    if (needsLogin(failure.value) && hasToken()) {
      words.value = []; // the run begins as hers
      await open();
    } else if (!question.value && !failure.value && !ended.value) await open();
  });
  onHide(() => (isShown.value = false));
  onUnload(() => {
    if (word.value && !ended.value) {
      if (!cardBook.active.value) plan.leaves?.(note.value, true);
      if (answered.value.length) showToast("答过的词都记下了🍄");
    }
    forgetRun(page.key);
  });

  return reactive({
    query,
    words,
    place,
    word,
    question,
    note,
    ended,
    state: questions.state,
    failure,
    visit,
    isActive,
    recorder,
    voice,
    open,
    next,
    goTo,
    previous,
    soon,
    movesOn,
    hasJustMoved,
    stay,
    commit,
    close,
    fail,
    requests: exerciseRequests({ question: () => question.value, voice, attempt: recorder.attempt }),
  });
}
export type PracticeRun = ReturnType<typeof usePracticeRun>;
