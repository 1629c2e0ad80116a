/*
 * Runs one read-aloud exercise, for a word or a sentence: plays the model, records and scores the
 * learner through `useReadAloud`, and passes the result on as events. Text, transcription and
 * meaning are computed from the props, so they follow a new question by themselves. Mounting or
 * new `data` runs `load`, which drops the old reading and hints before anything is played.
 * Becoming inactive or hiding the page runs `leave`, which ends recording and sound. The model and
 * the hints wait for an idle recorder.
 */
import type { PracticeSentence } from "@velmo/protocol";
import { meaningOf } from "@velmo/rules";
import { computed, onMounted, ref, watch } from "vue";
import { useAppSettingStore } from "../../core/appSetting";
import { onHide } from "../../platform/pages/hooks";
import { usePlayer } from "../../platform/player";
import { playSound, prepareSounds } from "../../platform/sounds";
import { chosenAccent } from "../../study/accent";
import type { LineToken } from "../../study/lineWords";
import { plainText } from "../../study/markup";
import type { Word } from "../../study/readWord";
import { silence, useVoice } from "../../study/useVoice";
import { playableRecording } from "./evaluateSpeech";
import { hintText, type HintStep } from "./hints";
import { isGood, spellingOf, type SentenceEvalScore } from "../../study/score";
import { useReadAloud } from "./useReadAloud";
import { useSavedSentence } from "./useSavedSentence";

/** A question as far as it is read aloud: a practice question has it all. */
export type ReadQuestion = Partial<Omit<Word, "sentence" | "type">> & {
  sentence: Partial<PracticeSentence> & { enContent: string; cnContent: string; detail?: readonly LineToken[] };
  /** "youtube-favorite" for a sentence from a film or an article. */
  source?: string;
  /** How well the sentence is known; 4 is 很熟. */
  type?: number;
};

export type SpeakPracticeProps = {
  data: ReadQuestion;
  /** The word itself is read, not its sentence. */
  evalWord?: boolean;
  /** 2 hides the English. */
  level?: number;
  /** The model is heard when the exercise opens. */
  autoSpeak?: boolean;
  /**
   * A counter, not a switch: a rise from 2 to 3 asks for a hint, a fall back to 0 asks for
   * nothing.
   */
  hintRequest?: number;
  active?: boolean;
  showCollectAction?: boolean;
  /** Her recording is worth hearing again. */
  keepRecording?: boolean;
};
export type SpeakPracticeEvents = {
  onEvaluationResult: [result: Omit<SentenceEvalScore, "url"> & { score: number }];
  onCorrect: [outcome: { score: number }];
  onWrong: [outcome: { score: number }];
  clickWord: [tapped: { word: string }];
  /** For the report. */
  attempt: [attempt: { correct: boolean; answer: string; expected: string }];
};
type Emit = <Name extends keyof SpeakPracticeEvents>(name: Name, ...payload: SpeakPracticeEvents[Name]) => void;

/** What both faces of the read-aloud exercise know and do. */
export function useSpeakPractice(props: SpeakPracticeProps, emit: Emit) {
  const setting = useAppSettingStore();
  const voice = useVoice();
  const player = usePlayer();
  const isWord = computed(() => props.evalWord === true);
  // Markup is stripped once here, so the model, the scorer and the hints all work on the same
  // text.
  const text = computed(() => (isWord.value ? (props.data.word ?? "") : plainText(props.data.sentence.enContent)));
  // An American transcription that is missing gives way to the British one, but not the other way
  // round: without `uk` a British learner gets an empty one, as sentences do.
  const phonetic = computed(() =>
    isWord.value ? ((chosenAccent() === "uk" ? props.data.uk : props.data.us) ?? props.data.uk ?? "") : "",
  );
  const meaning = computed(() => {
    if (!isWord.value) return props.data.sentence.cnContent;
    const { trans = [], translation = [], tranMemo = [], wordExplain = [] } = props.data;
    return meaningOf({ trans, translation, tranMemo, wordExplain }, setting.simpleTrans).join("\n");
  });
  const isFavourite = computed(() => props.data.source === "youtube-favorite");
  // Undefined counts as active; only an explicit false switches the exercise off.
  const isActive = () => props.active !== false;

  // Handed over as functions, because `data` can change while this one reading lives on: every
  // start asks for the text of the moment.
  const reading = useReadAloud({
    text: () => text.value,
    phonetic: () => phonetic.value,
    isWord: () => isWord.value,
    keep: () => isFavourite.value || props.keepRecording === true,
    // Called only for a reading that counts, so a remark with a poor score emits nothing. The
    // lists are copied, which keeps a listener from changing the score on display.
    scored(result) {
      const [score = 0] = result.scoreInfo;
      const { scoreInfo, scoreDetail, audioUrl } = result;
      emit("attempt", { correct: isGood(result), answer: "", expected: "" });
      emit("onEvaluationResult", { score, scoreInfo: [...scoreInfo], scoreDetail: [...scoreDetail], audioUrl });
      // The outcome carries a twentieth of the overall score: 85 becomes 4.25.
      emit(isGood(result) ? "onCorrect" : "onWrong", { score: score / 20 });
    },
  });
  const { recordStatus, score } = reading;
  const isIdle = computed(() => recordStatus.value === "idle");
  const saved = useSavedSentence({ saved: "收藏句子成功🍄", removed: "取消收藏🍄" });

  const analysis = ref<"none" | "roles" | "kinds">("none");
  const hasAnalysis = computed(() => !isWord.value && !isFavourite.value);
  const showsTranslation = ref(false);
  const hintStep = ref<HintStep>(0);
  // `Number` also takes a level that arrives as the text "2". A single word is never hidden.
  const isHidden = computed(() => !isWord.value && Number(props.level) === 2);
  const showsEnglish = computed(() => !isHidden.value || hintStep.value === 3);
  const hint = computed(() => hintText(text.value, hintStep.value));

  async function playModel() {
    if (!isIdle.value) return;
    if (!isWord.value) await voice.sayEnglish(text.value);
    else await voice.sayWord({ word: text.value, ukAudio: props.data.ukAudio, audio: props.data.audio });
  }
  // `clear` has to come first: it sets the recorder to idle, and `playModel` does nothing
  // otherwise.
  async function load() {
    reading.clear();
    hintStep.value = 0;
    analysis.value = "none";
    isStuck.value = false;
    playSound("page");
    // Started here but awaited only at the end, so the voice needn't wait for the sentence to be
    // looked up.
    const speaks = props.autoSpeak && isActive() ? playModel() : undefined;
    if (!isWord.value) {
      const { enContent, detail = [] } = props.data.sentence;
      await saved.load(plainText(enContent), props.data.word, detail);
    }
    await speaks;
  }
  // With hidden English the first two hints only move the step on and stop the voice; the third
  // shows the sentence and plays it, and a fourth does nothing. With visible English each hint
  // plays the model.
  async function giveHint() {
    if (!isActive() || !isIdle.value) return;
    analysis.value = "none";
    if (isHidden.value && hintStep.value === 3) return;
    if (isHidden.value) {
      hintStep.value++;
      if (hintStep.value < 3) return voice.stop();
    }
    await playModel();
  }
  // Gives up what is under way, so a late result is dropped; a score already on display stays.
  function leave() {
    reading.giveUp();
    player.stop();
    voice.stop();
  }

  prepareSounds("ding", "highScore", "lowScore");
  onMounted(load);
  watch(() => props.data, load);
  watch(isActive, (active) => active || leave());
  onHide(leave);
  watch(
    () => props.hintRequest ?? 0,
    (count, before) => (count > before ? giveHint() : undefined),
  );
  watch(
    () => props.level,
    () => {
      hintStep.value = 0;
      analysis.value = "none";
    },
  );

  /** She has tried, and nothing could be scored: no microphone, no network, a noisy bus. The run goes on without. */
  const isStuck = ref(false);
  // A remark counts as stuck even beside a score, while a low score without one doesn't: that was
  // a real try.
  async function start() {
    analysis.value = "none";
    await reading.start();
    isStuck.value = isActive() && (!score.value || reading.remark.value !== "");
  }
  // Needs a score with a recording address, so call it only after a reading has been scored.
  const mine = () => playableRecording(reading.replay.value!);
  /** How she said one word; then it is looked up. */
  async function replayWord(place: number) {
    const word = score.value!.scoreDetail[place]!;
    const address = await mine();
    silence();
    // The marks are divided by 100 after widening them by 3 on both sides: 50 to 90 plays from
    // 0.47 to 0.93. `Math.max` keeps a word at the very start from going below 0.
    const how = await player.playPart(address, Math.max(0, word.start - 3) / 100, (word.end + 3) / 100, 0.8);
    // A playback that failed or was cut short doesn't look the word up.
    if (how === "ended") emit("clickWord", { word: spellingOf(word) });
  }

  return {
    voice,
    reading: { ...reading, start },
    text,
    phonetic,
    meaning,
    isWord,
    isIdle,
    saved,
    analysis,
    // Choosing the kind that is already shown closes it.
    analyse: (kind: "roles" | "kinds") => (analysis.value = analysis.value === kind ? "none" : kind),
    hasAnalysis,
    isStuck,
    showsTranslation,
    isHidden,
    showsEnglish,
    hint,
    giveHint,
    playModel,
    playMine: async () => voice.play(await mine()),
    replayWord,
  };
}
export type SpeakPractice = ReturnType<typeof useSpeakPractice>;
