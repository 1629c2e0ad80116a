import { findClozeTargets } from "@velmo/rules";
import type { PracticeQuestion } from "./exercise";
import { letterGroup, type LetterSlotGroup } from "./letters";

/**
 * The question's sentence, word by word, with the practised word asked: the gap. `level` asks for more:
 * 2 and 3 for the first one or two other words, 4 for all. Nothing asked means that there is no usable gap.
 */
export function sentenceGroups(
  { sentence, word, shitai }: Pick<PracticeQuestion, "sentence" | "word" | "shitai">,
  level = 1,
): LetterSlotGroup[] {
  const { enContent } = sentence;
  // Without a real example the sentence is the word itself.
  if (enContent === sentence.word) return enContent.split(" ").map((name) => letterGroup(name));
  const { detail, targetIndexes } = findClozeTargets(sentence.detail, enContent, sentence.word || word, {
    cloze: sentence.cloze,
    headword: word,
    exchange: shitai,
  });
  const others = detail.map((_, at) => at).filter((at) => !targetIndexes.includes(at));
  const hidden = new Set(
    targetIndexes.length ? [...targetIndexes, ...others.slice(0, level >= 4 ? undefined : level - 1)] : [],
  );
  const groups = detail.map((token, at) =>
    letterGroup(token.text, {
      word: token.lemma || token.text,
      isShow: !hidden.has(at),
      merge: token.merge || token.text.startsWith("'"),
    }),
  );
  return groups.some((group) => !group.isShow && /[a-z]/i.test(group.name))
    ? groups
    : groups.map((group) => ({ ...group, isShow: true }));
}

export const hasGap = (groups: readonly LetterSlotGroup[]) => groups.some((group) => !group.isShow);
