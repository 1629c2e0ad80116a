import { printedWords } from "./printedWords.ts";

/** One word of a sentence that can be tapped: shown with its punctuation, looked up without. */
export type LookupToken = { displayText: string; lookupText: string };

const edge = /^[\s!-/:-@[-`{-~，。！？；：、“”‘’（）【】〔〕《》〈〉「」『』…—·￥]$/u;
export const isPunctuationOrSpace = (character: string) => edge.test(character);

/** Only the ends: the apostrophe of "don't" stays. */
export function trimPunctuation(value: unknown): string {
  const characters = Array.from(String(value ?? ""));
  const first = characters.findIndex((character) => !isPunctuationOrSpace(character));
  const last = characters.findLastIndex((character) => !isPunctuationOrSpace(character));
  return first < 0 ? "" : characters.slice(first, last + 1).join("");
}

/** The words of a sentence as lists of kept sentences carry them. */
export const splitLookupTokens = (sentence: unknown): LookupToken[] =>
  printedWords(String(sentence ?? "")).map(({ text, word }) => ({
    displayText: text.replace(/\s/g, ""),
    lookupText: word,
  }));
