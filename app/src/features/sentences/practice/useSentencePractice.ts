import { computed, reactive, ref, shallowRef, watch } from "vue";
import { useAppSettingStore } from "../../../core/appSetting";
import {
  getSentenceUnitList,
  getSystemSentenceUnitList,
  listSavedSentences,
  updateBookSentence,
} from "../../../core/calls/sentences";
import { focusWordSelection, matchFocusCategory } from "../../../core/focusWords";
import type { SentencePracticeQuery } from "../../../core/links";
import { createPlaybackSampler } from "../../../core/playbackSampler";
import { createTaskInteractionTracker } from "../../../core/taskInteraction";
import { useBusy } from "../../../core/useBusy";
import { useLoad } from "../../../core/useLoad";
import { showToast } from "../../../platform/dialogs";
import { topModal } from "../../../platform/modals";
import { onHide, onShow, onUnload } from "../../../platform/pages/hooks";
import { usePlayer } from "../../../platform/player";
import { playSound, prepareSounds } from "../../../platform/sounds";
import { chosenAccent } from "../../../study/accent";
import {
  fetchAllFavoriteSentences,
  fetchFavoriteSentences,
  saveFavoriteReading,
  type FavoriteEvaluation,
} from "../../../study/favoriteSentences";
import { createSpeechUrl } from "../../../study/speechUrl";
import { useVoice } from "../../../study/useVoice";
import { useExitGuard } from "../../../ui/exitGuard";
import type { ReadQuestion } from "../../speech";
import { openWord } from "../../words";
import { gapLine, wholeSentence, type StandsOut } from "./gaps";
import {
  englishOf,
  familiar,
  questionsOfSaved,
  questionsOfUnit,
  sentencePracticeModes,
  type SentencePracticeMode,
  type SentenceQuestion,
} from "./question";

/** Those that she has kept from films, where no book knows them. */
async function favoritesOf(videoId = ""): Promise<SentenceQuestion[]> {
  const { questions, skipped } = await fetchAllFavoriteSentences((page, size) =>
    fetchFavoriteSentences(page, size, { videoId }),
  );
  if (skipped) showToast(`已跳过${skipped}条不兼容句子`);
  return questions.map((favorite) => ({ ...favorite, favorite }));
}

/** The sentences of a unit, as they were printed or as she has them, or those that she has kept one by one. */
async function sentencesOf({ from = "", bookId = "", unitId = "", tagId = "0" }: SentencePracticeQuery) {
  if (from === "0" || from === "10") return questionsOfUnit(await getSystemSentenceUnitList({ bookId, unitId }));
  if (bookId === "0") return questionsOfSaved(await listSavedSentences({}));
  return questionsOfUnit(await getSentenceUnitList({ bookId, unitId: from === "7" ? unitId : tagId }));
}

const quackMs = 650;
const slowRate = 0.75;

/** A round through a list of sentences: one after the other, the first answer to each counts. */
export function useSentencePractice(query: SentencePracticeQuery) {
  const setting = useAppSettingStore();
  const mode = (Object.keys(sentencePracticeModes) as SentencePracticeMode[]).find(
    (name) => sentencePracticeModes[name] === Number(query.pageIndex),
  );
  const isFavorites = query.source === "youtubeFavorites";
  const isHeardFirst = mode === "fill" || mode === "listenOrder";
  prepareSounds("right", "wrong", "quack");

  // What she wants to work on now; the settings lie on another page.
  const selection = [...focusWordSelection.value];
  const standsOut: StandsOut | undefined = isFavorites
    ? undefined
    : (token) => matchFocusCategory(token, selection) !== undefined;
  const level = ref(mode === "fill" && setting.isSenLevel >= wholeSentence ? wholeSentence : 1);
  const place = ref(0);
  const firstRight = ref(0);
  const needsWork = ref(0);
  const answered = ref(false);
  /** Counts the sentences that were shown: each is a new exercise. */
  const generation = ref(0);
  const isShown = ref(false);

  const {
    reply: questions,
    state,
    refusal,
    load,
  } = useLoad(() => (isFavorites ? favoritesOf(query.videoId) : sentencesOf(query)));
  const total = computed(() => questions.value?.length ?? 0);
  const question = computed(() => questions.value?.[place.value]);
  const ended = computed(() => questions.value !== undefined && !question.value);
  const isActive = computed(() => isShown.value && question.value !== undefined && !topModal());

  function start(from: number) {
    place.value = Math.max(0, Math.min(from || 0, total.value - 1));
    firstRight.value = needsWork.value = 0;
    answered.value = false;
    generation.value++;
  }
  async function open() {
    await load();
    if (!questions.value) return;
    start(Math.trunc(Number(query.index)));
    // Nothing of this unit stands out for her yet: whole sentences are better than none.
    const hasGap = (one: SentenceQuestion) => gapLine(one, level.value, standsOut).some((piece) => piece.hidden);
    if (mode === "fill" && total.value && !questions.value.some(hasGap)) level.value = wholeSentence;
    if (isHeardFirst) await sayCurrent();
  }

  // Her ear is tested, so all phones sound alike. Slow speech keeps its pitch only in an ordinary player.
  const voice = useVoice();
  const slowly = usePlayer();
  function quiet() {
    voice.stop();
    slowly.stop();
  }
  async function say(text: string, rate = 1) {
    quiet();
    if (rate === 1) await voice.sayEnglish(text, { alike: true });
    else if ((await slowly.play(createSpeechUrl(text, chosenAccent() === "uk" ? 1 : 2), { rate })) === "failed")
      showToast("播放失败，请重试");
  }
  const sayCurrent = async () => question.value && isShown.value && (await say(englishOf(question.value)));

  const contentId = () =>
    String(question.value?.id || [query.bookId, query.unitId ?? query.tagId, place.value].join(":"));
  const sampler = createPlaybackSampler("SENTENCE_STUDY");
  watch(voice.position, (position) => sampler.sample(contentId(), position, 1, voice.playing.value));
  watch(slowly.position, (position) => sampler.sample(contentId(), position, slowRate, slowly.playing.value));
  watch([voice.playing, slowly.playing], (playing) => playing.includes(true) || sampler.pause());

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
      tracker.value = createTaskInteractionTracker("SENTENCE_STUDY", contentId(), `practice_${query.pageIndex}`);
    }
    tracked = now;
    tracker.value!.input();
    if (isRight) tracker.value!.finish();
  }

  async function skip() {
    quiet();
    answered.value = false;
    generation.value++;
    place.value++;
    if (isHeardFirst) await sayCurrent();
  }
  // What couldn't be scored fairly is no answer, and the reading is over all the same.
  const next = async () => (answered.value || mode === "speak") && (await skip());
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
  const { busily: whileSaving } = useBusy();
  const keepReading = (result: FavoriteEvaluation) =>
    whileSaving(async () => {
      const read = question.value?.favorite;
      if (!read) return;
      try {
        if (await saveFavoriteReading(read, result)) showToast("评测结果已保存");
      } catch (error) {
        console.warn(error);
        showToast("评测结果保存失败，请重试");
      }
    });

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
    sampler.pause();
    tracker.value?.pause();
  }
  onHide(rest);
  onUnload(rest);

  /** What every exercise may ask for: `v-on="round.requests"`. */
  const requests = {
    onCorrect: () => answer(true),
    onWrong: () => answer(false),
    answerChecked(isRight: boolean) {
      quiet();
      playSound(isRight ? "right" : "wrong");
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
    generation,
    isActive,
    standsOut,
    isFavorites,
    readQuestion,
    keepReading,
    canMarkFamiliar,
    markingFamiliar,
    requests,
    load: open,
    again,
    mascotTap,
  });
}
