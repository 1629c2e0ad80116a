/*
 * Answers an exercise's events with the run's voice, the word view or the recording panel, reading
 * the question anew at each request so that one set of handlers outlasts a change of word.
 */
import { plainText } from "../../../study/markup";
import { openRecording, wordTarget } from "../../speech";
import { openWord } from "../../words";
import type { ExerciseEvents, PracticeQuestion } from "../exercises/exercise";
import type { usePracticeVoice } from "./usePracticeVoice";

type Requests = {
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
};
type Run = {
  question: () => PracticeQuestion | undefined;
  voice: ReturnType<typeof usePracticeVoice>;
  attempt: Requests["attempt"];
};

/** What every exercise may ask for, whatever its answer is worth: `v-on="run.requests"`. */
export function exerciseRequests({ question, voice, attempt }: Run): Requests {
  /** The recording panel over the question: the word, or a sentence. */
  function readAloud(english?: string) {
    const asked = question();
    // Undefined asks for the word itself, while an empty string is a sentence that the question
    // lacks, and opens nothing.
    if (!asked || english === "") return;
    voice.stop();
    openRecording(english ? { sentence: plainText(english), word: asked.word } : wordTarget(asked), {
      onWordClick: openWord,
    });
  }
  return {
    attempt,
    clickWord({ word }) {
      voice.stop();
      openWord(word);
    },
    playWordAudio: voice.sayWord,
    playCnAudio: ({ cn }) => voice.sayChinese(cn),
    playSentenceAudio: voice.saySentence,
    // Drops whatever the event carries, so that `english` stays undefined and the word is read.
    evalWord: () => readAloud(),
    evalSentence: readAloud,
    // The fallback must be "", since undefined would open the word's panel.
    startRecord: () => readAloud(question()?.sentence.enContent ?? ""),
  };
}
