import type { ExampleSentence, PersonalExamples, PersonalExamplesByWord } from "@velmo/protocol";
import { parseJsonList } from "./json";

/** A word's own sentences arrive as a JSON text; what can't be read counts as none. */
export function parseExampleSentences(value: unknown): ExampleSentence[] {
  return (parseJsonList(value) as Partial<ExampleSentence>[])
    .filter((entry) => typeof entry.sentence === "string" && entry.sentence.trim())
    .map((entry) => ({ ...entry, meaning: typeof entry.meaning === "string" ? entry.meaning : "" }) as ExampleSentence);
}

export function isSameExample(a: ExampleSentence | null | undefined, b: ExampleSentence | null | undefined): boolean {
  if (!a || !b) return false;
  if (a.customId || b.customId) return a.customId === b.customId;
  return a.sentence.trim() === b.sentence.trim() && (a.meaning ?? "").trim() === (b.meaning ?? "").trim();
}

/** The word's sentences, then the learner's own; the one that she prefers stands first. */
export function orderExampleSentences(stored: unknown, personal?: Partial<PersonalExamples>): ExampleSentence[] {
  const all = [...parseExampleSentences(stored), ...parseExampleSentences(personal?.custom)];
  const preferred = personal?.preferred;
  if (!preferred) return all;
  const first = all.find((example) => isSameExample(example, preferred)) ?? preferred;
  return [first, ...all.filter((example) => example !== first)];
}

type WithId = { id?: unknown; wordId?: unknown };
type WithExamples<R> = R extends { list: (infer W)[] }
  ? Omit<R, "list"> & { list: (W & { personalExamples?: PersonalExamples })[] }
  : R;

/** Gives each word of a reply the examples that the learner wrote for it. */
export function attachPersonalExamples<R extends object>(reply: R): WithExamples<R> {
  const {
    personalExamplesByWordId: byWord,
    list,
    wordInfo,
  } = reply as { personalExamplesByWordId?: PersonalExamplesByWord; list?: WithId[]; wordInfo?: WithId };
  if (!byWord) return reply as WithExamples<R>;
  const attached = (word: WithId) => {
    const personalExamples = byWord[String(word.id ?? word.wordId)];
    return personalExamples ? { ...word, personalExamples } : word;
  };
  return {
    ...reply,
    ...(list && { list: list.map(attached) }),
    ...(wordInfo && { wordInfo: attached(wordInfo) }),
  } as WithExamples<R>;
}
