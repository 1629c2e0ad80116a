/*
 * Joins the examples that a reply carries in a separate table, keyed by word id, to the words
 * themselves.
 */
import type { PersonalExamples, PersonalExamplesByWord } from "@velmo/protocol";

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
  // Without a table the very same reply object is returned, not a copy.
  if (!byWord) return reply as WithExamples<R>;
  // With a table { "7": e }, the word { id: 7 } gains personalExamples e, while { wordId: 8 }
  // stays as it is. wordId counts only where id is null or undefined.
  const attached = (word: WithId) => {
    const personalExamples = byWord[String(word.id ?? word.wordId)];
    return personalExamples ? { ...word, personalExamples } : word;
  };
  // Builds a new object and leaves the reply unchanged; list and wordInfo are replaced only where
  // the reply has them.
  return {
    ...reply,
    ...(list && { list: list.map(attached) }),
    ...(wordInfo && { wordInfo: attached(wordInfo) }),
  } as WithExamples<R>;
}
