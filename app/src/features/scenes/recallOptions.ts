/*
 * Builds up to four answer options for a recall question, without regard to case when dropping
 * duplicates. The asked word is put first, so neither the cut nor a duplicate can remove it.
 */
import type { SceneBinding, SceneQuestion } from "@velmo/protocol";
import { parseJsonList } from "../../core/json";

const most = 4;
const answerOf = ({ acceptedAnswersJson, lexicalChunk }: SceneBinding) =>
  String(parseJsonList(acceptedAnswersJson)[0] ?? lexicalChunk).trim();

/** The asked word among others of the story, each time at another place. */
export function buildRecallOptions({ id, bindingId }: SceneQuestion, bindings: readonly SceneBinding[]) {
  const asked = bindings.filter((binding) => binding.id === bindingId);
  const texts = [...asked, ...bindings.filter((binding) => binding.id !== bindingId)].map(answerOf).filter(Boolean);
  const options = texts
    .filter((text, at) => texts.findIndex((other) => other.toLowerCase() === text.toLowerCase()) === at)
    .slice(0, most);
  // Question 6 with four options starts at 6 % 4 = 2: a, b, c, d becomes c, d, a, b.
  const first = options.length ? id % options.length : 0;
  return [...options.slice(first), ...options.slice(0, first)];
}
