import type { EvaluationResult } from "@velmo/protocol";
import { availableParallelism } from "node:os";
import { openWorker, TooBusy } from "../worker.ts";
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
  /** Somebody is about to speak: starts the engine, so that the first score of a day comes as soon as any other. */
  prepare(): void;
  /** Fails when the sound can't be read, and with `TooBusy`. */
  score(speaker: number, reading: Reading): Promise<ScoredReading>;
  stop(): Promise<void>;
};

const engine = new URL("./engine.ts", import.meta.url);
const mostWaiting = 200;
const mostWaitingOfOne = 3;

type Waiting = { speaker: number; reading: Reading; done: (reply: Promise<ScoredReading>) => void };

/**
 * Half of the machine's cores may score, so that answers always find one free. Single words go before sentences: they
 * are done at once, and a class that reads a text aloud isn't felt by who reads a word.
 */
export function openSpeechScorer(service: SpeechService): SpeechScorer {
  const threads = Array.from({ length: Math.min(4, Math.max(1, availableParallelism() >> 1)) }, () =>
    openWorker<{ reading: Reading }, ScoredReading>(engine, 1),
  );
  // The last one that worked is the next to work: a thread that nobody needs never starts.
  const free = [...threads];
  const words: Waiting[] = [];
  const sentences: Waiting[] = [];

  function next() {
    const one = free.length ? (words.shift() ?? sentences.shift()) : undefined;
    if (!one) return;
    const thread = free.pop()!;
    const reply = thread.ask({ reading: one.reading });
    one.done(reply);
    void reply
      .catch(() => undefined)
      .then(() => {
        free.push(thread);
        next();
      });
  }

  function scoreHere(speaker: number, reading: Reading) {
    const waiting = [...words, ...sentences];
    if (waiting.length >= mostWaiting || waiting.filter((one) => one.speaker === speaker).length >= mostWaitingOfOne)
      return Promise.reject(new TooBusy());
    return new Promise<ScoredReading>((done) => {
      (/\s/.test(reading.text.trim()) ? sentences : words).push({ speaker, reading, done });
      next();
    });
  }

  return {
    prepare: () => void (service.address || free.at(-1)?.start()),
    score: (speaker, reading) =>
      service.address ? scoreOutside(service, speaker, reading) : scoreHere(speaker, reading),
    stop: async () => {
      await Promise.all(threads.map((thread) => thread.stop()));
    },
  };
}
