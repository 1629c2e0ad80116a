import { Type } from "typebox";
import { reply, text, type Call } from "./call.ts";

/** How one sound of a word was said. `heard` names what was said in its place; "" is nothing at all. */
export type ScoredPhonic = { spell: string; phoneme: string[]; overall: number; heard?: string };
export type ScoredWord = {
  /** Their `spell` texts make up the word. */
  phonics: ScoredPhonic[];
  /** Where it lies in the recording, in hundredths of a second. */
  span: { start: number; end: number };
  scores: { overall: number };
};

/** How well a text was read aloud, from 0 to 100. An outside service may leave anything out. */
export type EvaluationResult = {
  overall?: number;
  fluency?: number;
  integrity?: number;
  pronunciation?: number;
  rhythm?: number;
  words?: ScoredWord[];
  /** Why the score is low, where the learner can do something about it: too soft, noise, another text. */
  message?: string;
};

export const speechCalls = {
  /** Asked before each recording. Success means that it may be scored. */
  "/kq/seed/word/eval/check": {
    who: "learner",
    body: Type.Object({ evalType: Type.Union([Type.Literal("type_test"), Type.Literal("type_sentence")]) }),
    reply: reply<{ evalType: string }>(),
  },
  "/kq/sent.eval": {
    who: "learner",
    body: Type.Object({
      /** A WAV file in base64, one minute at most. */
      audio: text(2_700_000),
      refText: Type.String({ minLength: 1, maxLength: 1000 }),
      /** How a single word is meant to be read; "" leaves it to the dictionary. */
      pron: text(200),
      accent: Type.Union([Type.Literal("uk"), Type.Literal("us")]),
      /** The page will want to play it again on another day. */
      keep: Type.Optional(Type.Boolean()),
    }),
    reply: reply<{
      result: EvaluationResult;
      /** Where the kept recording lies; "" when none was kept. */
      audioUrl: string;
    }>(),
  },
  /** What she will soon want to hear is spoken while nobody waits, and kept: `today` is what her plan has in store. */
  "/kq/seed/voice/ahead": {
    who: "learner",
    body: Type.Object({
      accent: Type.Union([Type.Literal("uk"), Type.Literal("us")]),
      today: Type.Optional(Type.Boolean()),
      words: Type.Optional(Type.Array(text(100), { maxItems: 200 })),
      lines: Type.Optional(
        Type.Array(Type.Object({ text: text(1000), speaker: Type.Optional(text(20)) }), { maxItems: 200 }),
      ),
      chinese: Type.Optional(Type.Array(text(200), { maxItems: 200 })),
    }),
    reply: reply<null>(),
  },
  /** A kept recording, for its speaker alone: an MP3 in base64. */
  "/kq/seed/word/eval/recording": {
    who: "learner",
    body: Type.Object({ id: text(40) }),
    reply: reply<{ audio: string }>(),
  },
} as const satisfies Record<string, Call>;
