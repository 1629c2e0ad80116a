import type { EvaluationResult } from "@velmo/protocol";
import { Refusal } from "../../http/refusal.ts";
import { memoryBytes } from "../memory.ts";
import { CannotStart, openWorker } from "../worker.ts";
import { scoreOutside, type SpeechService } from "./outside.ts";

export type Reading = {
  /** A WAV file. */
  sound: Uint8Array;
  text: string;
  accent: "uk" | "us";
  /** How the app prints the words, by their small letters. What is missing is known or guessed by the scorer. */
  transcriptions: Record<string, string>;
  /** A recording to play again on another day is wanted too. */
  keep?: boolean;
};
export type ScoredReading = {
  result: EvaluationResult;
  /** MP3. */
  recording?: Uint8Array;
  /** Where an outside service keeps it. */
  address?: string;
};

export type SpeechScorer = {
  /**
   * Somebody is about to speak: starts the engine, so that the first score of a day comes as soon as any other. Refuses
   * where it has been found that this machine can't judge.
   */
  prepare(): void;
  /** Fails when the sound can't be read, and with `TooBusy`. */
  score(speaker: number, reading: Reading): Promise<ScoredReading>;
  stop(): Promise<void>;
};

/** Half a minute, as the app records it. */
const shortBytes = 1_000_000;
const unable = () => new Refusal("这台服务器不能评测发音，其他练习可以照常进行");

/**
 * Who reads a word or a sentence has an answer in a moment, and never waits until somebody else's minute has been
 * judged: that leaves a thread free. They rest with the class.
 */
export function openSpeechScorer(service: SpeechService): SpeechScorer {
  const engine = openWorker<{ reading: Reading }, ScoredReading>(new URL("./engine.ts", import.meta.url), 200, {
    threads: memoryBytes < 1.8e9 ? 1 : 2,
    mostOfOne: 3,
    restMs: 1_200_000,
    endsCalmly: true,
  });
  return {
    prepare() {
      if (service.address) return;
      engine.start();
      if (engine.isUnable()) throw unable();
    },
    score: (speaker, reading) =>
      service.address
        ? scoreOutside(service, speaker, reading)
        : engine
            .ask({ reading }, { from: String(speaker), quick: reading.sound.length < shortBytes })
            .catch((error: Error) => {
              throw error instanceof CannotStart ? unable() : error;
            }),
    stop: engine.stop,
  };
}
