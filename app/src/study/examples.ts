import type { ExampleSentence, PersonalExamples } from "@velmo/protocol";
import { parseJsonList } from "../core/json";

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
