/** Words to talk about in one round. */
export const mostTargetWords = 12;

/** What she wrote into the field for target words, with the separators of either keyboard. */
export const splitWordList = (text: string) =>
  text
    .split(/[,，、;；\r\n]+/)
    .map((word) => word.trim())
    .filter(Boolean);

const alike = (one: string, other: string) => one.toLowerCase() === other.toLowerCase();
export const holdsWord = (words: readonly string[], word: string) => words.some((other) => alike(other, word));
export const withoutWord = (words: readonly string[], word: string) => words.filter((other) => !alike(other, word));

/** One spelling of what keyboards, books and cameras write differently. */
const plain = (text: string) =>
  text
    .toLowerCase()
    .replace(/[‘’]/g, "'")
    .replace(/[‐‑–—]/g, "-")
    .replace(/\s+/g, " ")
    .trim();

/** The words of a unit that stand in the lesson, as the unit spells them: "well" in "well-known", but no "can" in "can't". */
export function wordsInLesson(unitWords: readonly string[], lesson: string) {
  const text = plain(lesson);
  return unitWords.filter((word) => {
    const literally = plain(word).replace(/[.*+?^${}()|[\]\\]/g, "\\$&");
    return new RegExp(`(?<![a-z'])${literally}(?![a-z'])`).test(text);
  });
}
