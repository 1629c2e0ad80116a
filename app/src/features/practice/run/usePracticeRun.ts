import type { FeatureCode, WordRow } from "@velmo/protocol";
import { computed, reactive, ref, shallowRef, watch, type Ref } from "vue";
import { commitWordReview } from "../../../core/scoreSubmitQueue";
import { ApiError } from "../../../core/ApiError";
import { getWordDetailsV3, getWordDetailV2 } from "../../../core/calls/words";
import { useCardSession } from "../../../study/cardSession";
import { handedWords } from "../../../study/handedWords";
import { links } from "../../../core/links";
import { hasToken } from "../../../core/session";
import { useLoad } from "../../../core/useLoad";
import { showToast } from "../../../platform/dialogs";
import { topModal } from "../../../platform/modals";
import { online } from "../../../platform/network";
import { onHide, onShow, onUnload, usePage } from "../../../platform/pages/hooks";
import { navigateBack, preparePage } from "../../../platform/pages/stack";
import { prepareZolu } from "../../../ui/art";
import { useExitGuard } from "../../../ui/exitGuard";
import { ahead } from "../../../study/ahead";
import { plainText } from "../../../study/markup";
import { openRecording, wordTarget } from "../../speech";
import { marksRead, openWord } from "../../words";
import type { ExerciseEvents } from "../exercises/exercise";
import { createQuestionDetails, validateQuestionDetail, type Material, type PracticeWordEntry } from "../question";
import { useWordTestRecorder } from "../useWordTestRecorder";
import { forgetRun, keepRun, keptRun } from "./keptRun";
import { usePracticeVoice } from "./usePracticeVoice";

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

const needsLogin = (error: unknown) => error instanceof ApiError && error.isNeedLogin;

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
  const cardSession = useCardSession();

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
    const options = await cardSession.prepare(asked);
    if (!options) return false;
    query.value = options;
    const ids = handedWords(options);
    const start = Number(options.index ?? 0) % (ids.length || 1) || 0;
    const wordIds = [...ids.slice(start), ...ids.slice(0, start)].join("|");
    const { list } = await (plan.askWords && !wordIds ? plan.askWords(options) : askable(wordIds, ids.length));
    words.value = recorder
      .prepare(cardSession.orderWords(list))
      .map(({ wordId, word, collect, studyType }) => ({ wordId, word, collect, studyType }));
    ahead({ words: words.value.map((entry) => entry.word) });
    if (words.value.length) return true;
    // Words without a sentence have been told of.
    if (!ids.length || !plan.needs?.().includes("sentence")) showToast("暂无复习内容");
    soon(navigateBack, 500);
    return false;
  }

  /** The words without those that this practice can't ask. */
  async function askable(wordIds: string, asked: number) {
    // In a run through a card book each word has its turn, if only to be skipped.
    const having = !cardSession.active.value && plan.needs?.().find((material) => material !== "options");
    if (!having || !asked) return getWordDetailsV3({ wordIds, review: 0 });
    const found = await getWordDetailsV3({ wordIds, review: 0, having });
    const left = asked - found.list.length;
    const what = having === "picture" ? "图片" : "例句";
    if (found.list.length) {
      if (left) showToast(`${left}个单词没有${what}，这次不练`);
    } else if (having === "sentence") showToast("这些单词都没有例句，换一种练习吧");
    else {
      showToast("这些单词都没有图片，看文字来选吧");
      return getWordDetailsV3({ wordIds, review: 0 });
    }
    return found;
  }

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
  }

  const details = createQuestionDetails(async (wordId) => {
    const pool = words.value.map((entry) => entry.wordId).join("|");
    const entry = words.value.find((one) => one.wordId === wordId)!;
    const { wordInfo } = await getWordDetailV2(wordId, pool);
    if (wordInfo) marksRead([wordInfo]);
    const detail = validateQuestionDetail(wordInfo, entry, plan.needs?.() ?? []);
    ahead({ lines: [{ text: plainText(detail.sentence.enContent) }] });
    return detail;
  });
  const {
    reply: question,
    state,
    load,
  } = useLoad(async () => {
    if (!words.value.length && !(await findWords())) return;
    return details.get(word.value!.wordId);
  });
  /** An `ApiError` may pass; any other says what this word lacks. */
  const failure = shallowRef<Error>();
  /** Counts the questions that were opened, a return to one included. */
  const visit = ref(0);

  async function open() {
    stay();
    voice.stop();
    question.value = undefined;
    failure.value = undefined;
    earned = undefined;
    visit.value++;
    try {
      await load();
    } catch (error) {
      failure.value =
        words.value.length || needsLogin(error) ? (error as Error) : new ApiError(-1, "题目列表加载失败，请重试");
      return;
    }
    // The next ones are there before she asks for them: a tunnel stops no run. What can't be had now is asked for in its turn.
    for (const { wordId } of words.value.slice(place.value + 1, place.value + 5))
      details.get(wordId).catch(() => undefined);
    // The run may end without a network.
    void preparePage(links.practiceReport());
    prepareZolu("happy", "waving", "sad", "peeking-happy", "peeking-sad");
  }

  function fail(text: string) {
    stay();
    question.value = undefined;
    failure.value = new ApiError(-1, text);
  }

  const voice = usePracticeVoice(() => question.value);
  watch([question, isShown], () => question.value && isShown.value && plan.prompt());

  let move: ReturnType<typeof setTimeout> | undefined;
  /** The question can be answered: nothing lies over it, and nobody looks elsewhere. */
  const isActive = computed(() => isShown.value && question.value !== undefined && !topModal());
  watch(isActive, (active) => active || stay());

  /** Moves on by itself, unless the learner does something first or looks elsewhere. */
  function soon(action: () => unknown, ms = 1000) {
    stay();
    move = setTimeout(action, ms);
  }
  function stay() {
    clearTimeout(move);
  }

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
    if (cardSession.active.value && !(await mayLeave())) return;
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
    if (cardSession.active.value) {
      if (there > place.value) return showToast(plan.inSession.inOrder);
    } else plan.leaves?.(note.value);
    await turnTo(there);
  }
  /** Back to the word before. The one on the screen has yet to be answered: it is asked again, from its beginning. */
  const previous = () => turnTo(place.value - 1);

  /** Hands the word's star over, once in a run. */
  function commit(star: number) {
    if (cardSession.active.value) {
      earned = star;
      return void save();
    }
    const { wordId } = word.value!;
    if (answered.value.includes(wordId)) return;
    answered.value.push(wordId);
    commitWordReview({
      analyticsFeatureCode: plan.feature?.(query.value) ?? "INTEGRATED_PRACTICE",
      bookId: query.value.bookId ?? "",
      wordId,
      star,
    });
  }

  // In a run through a card book: the star of the word on the screen, and the question whose word the server has.
  let earned: number | undefined;
  let savedVisit = 0;
  let leaving = false;
  async function save() {
    const saving = visit.value;
    if (saving === savedVisit) return true;
    try {
      await cardSession.commit({ wordId: word.value!.wordId, star: earned ?? null, skip: earned === undefined });
      savedVisit = saving;
      return true;
    } catch (error) {
      if (!(error instanceof ApiError)) throw error;
      stay(); // she tries again, nobody else
      showToast(plan.inSession.unsaved);
      return false;
    }
  }
  async function mayLeave() {
    if (leaving) return false;
    leaving = true;
    plan.leaves?.(note.value);
    try {
      return await save();
    } finally {
      leaving = false;
    }
  }

  /** A tapped word of a sentence or an option. */
  function lookUp({ word: tapped }: { word: string }) {
    voice.stop();
    openWord(tapped);
  }

  /** The recording panel over the question: the word, or a sentence. */
  function readAloud(english?: string) {
    const asked = question.value;
    if (!asked || english === "") return;
    voice.stop();
    openRecording(english ? { sentence: plainText(english), word: asked.word } : wordTarget(asked), {
      onWordClick: openWord,
    });
  }

  /** What every exercise may ask for, whatever its answer is worth: `v-on="run.requests"`. */
  const requests: {
    [
      Name in
        | "attempt"
        | "clickWord"
        | "playWordAudio"
        | "playCnAudio"
        | "playSentenceAudio"
        | "evalWord"
        | "evalSentence"
        | "startRecord"
    ]: (...asked: ExerciseEvents[Name]) => unknown;
  } = {
    attempt: recorder.attempt,
    clickWord: lookUp,
    playWordAudio: voice.sayWord,
    playCnAudio: ({ cn }) => voice.sayChinese(cn),
    playSentenceAudio: voice.saySentence,
    evalWord: () => readAloud(),
    evalSentence: readAloud,
    startRecord: () => readAloud(question.value?.sentence.enContent ?? ""),
  };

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
      if (!cardSession.active.value) plan.leaves?.(note.value, true);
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
    state,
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
    stay,
    commit,
    close,
    fail,
    requests,
  });
}
export type PracticeRun = ReturnType<typeof usePracticeRun>;
