import { useAppSettingStore } from "../../core/appSetting";
import type { SentenceEvalScore } from "../../study/score";

/** What is to be read aloud: a single word, or a sentence that may belong to one. */
export type SentenceEvalTarget = {
  /** The original's address; without one the voice of the app reads it. */
  audio?: string;
  /** The page plays the original itself and is handed this. */
  audioDescriptor?: unknown;
  /** There is a next and a previous one on the page. */
  showPreNextBtn?: boolean;
} & (
  | {
      isWord: true;
      word: string;
      /** Its transcription in the learner's accent. */
      uk?: string;
    }
  | {
      isWord?: false;
      /** Plain text. */
      sentence: string;
      word?: string;
      /** An earlier score, as `onResult` handed it over. */
      scoreInfo?: Partial<SentenceEvalScore>;
      showCollectAction?: boolean;
      /** The page stores the score, so the recording is kept with it. */
      keepRecording?: boolean;
    }
);

type SpokenWord = { word: string; uk?: string; us?: string; ukAudio?: string; audio?: string };

/** A word to read aloud in the learner's accent. */
export function wordTarget({ word, uk, us, ukAudio, audio }: SpokenWord): SentenceEvalTarget {
  const isBritish = useAppSettingStore().isIpaUK;
  return { isWord: true, word, uk: (isBritish && uk) || us || uk, audio: (isBritish && ukAudio) || audio || ukAudio };
}
