import { computed, ref } from "vue";
import { playSound } from "../../../platform/sounds";
import { englishOf, type SentenceQuestion } from "./question";

/** What the round tells each exercise, and hears from it. */
export type ExerciseProps = {
  data: SentenceQuestion;
  active?: boolean;
  canMarkFamiliar?: boolean;
  markingFamiliar?: boolean;
};
export type ExerciseEvents = {
  onCorrect: [];
  onWrong: [];
  answerChecked: [isRight: boolean];
  next: [];
  clickWord: [tapped: { word: string }];
  playSentenceAudio: [english: string, rate: number];
  mascotTap: [];
  markFamiliar: [];
};
type Emit = <Name extends keyof ExerciseEvents>(name: Name, ...payload: ExerciseEvents[Name]) => void;

/** An answer is built, checked, and mended as often as she likes; the first check is what counts. */
export function useExercise(told: () => ExerciseProps, emit: Emit, isRight: () => boolean) {
  const checked = ref(false);
  const correct = computed(() => checked.value && isRight());
  let isCounted = false;

  function check() {
    checked.value = true;
    if (!isCounted) emit(correct.value ? "onCorrect" : "onWrong");
    isCounted = true;
    emit("answerChecked", correct.value);
    playSound(correct.value ? "right" : "wrong");
  }
  /** Another sentence, or the same one asked anew. */
  function begin() {
    checked.value = false;
    isCounted = false;
  }
  const play = (rate: number) => emit("playSentenceAudio", englishOf(told().data), rate);

  return {
    checked,
    correct,
    check,
    begin,
    play,
    mood: computed(() => (checked.value ? (correct.value ? "right" : "wrong") : undefined)),
    /** For `SentenceVerdict`. */
    verdict: computed(() => ({
      correct: correct.value,
      question: told().data,
      canMarkFamiliar: told().canMarkFamiliar,
      markingFamiliar: told().markingFamiliar,
      onPlay: () => play(1),
      onMarkFamiliar: () => emit("markFamiliar"),
    })),
  };
}
