import type { SentenceFamiliarity, SentenceRecord, SentenceUnit } from "@velmo/protocol";
import { printedWords } from "@velmo/rules";
import type { FavoriteQuestion } from "../../../study/favoriteSentences";
import type { LineToken, LineWord } from "../../../study/lineWords";
import { plainText } from "../../../study/markup";
import type { sentencePracticeModes } from "../../practice";

export type SentencePracticeMode = keyof typeof sentencePracticeModes;

/** A sentence to practise, wherever it comes from. */
export type SentenceQuestion = {
  id: string | number;
  enContent: string;
  meaning: string;
  detail: LineToken[];
  type?: SentenceFamiliarity;
  /** Its place in a book's list. Only there can it be marked familiar. */
  record?: { id: number; sentenceIndex: number; userNo?: string };
  /** Kept from a film, an article or a story. */
  favorite?: FavoriteQuestion;
};

/** A sentence that nobody needs to practise any more. */
export const familiar: SentenceFamiliarity = 4;

const question = ({ id, enContent, meaning, detail, type }: SentenceRecord): SentenceQuestion => ({
  id,
  enContent,
  meaning,
  detail,
  type,
});

/** `userNo`: who has shared the book. */
export const questionsOfUnit = ({ id, sentences }: SentenceUnit, userNo?: string): SentenceQuestion[] =>
  sentences.map((sentence, sentenceIndex) => ({
    ...question(sentence),
    ...(id !== undefined && { record: { id, sentenceIndex, userNo } }),
  }));
export const questionsOfSaved = ({ sentences }: SentenceUnit) => sentences.map(question);

export const englishOf = ({ enContent }: SentenceQuestion) => plainText(enContent);

/** The sentence as it is printed, word by word. */
export const wordsOf = (question: SentenceQuestion) => printedWords(englishOf(question), question.detail);

/** What is looked up for a word: its form in the dictionary, when it is only one. */
export function lookedUp({ word, tokens }: LineWord) {
  const [only, more] = tokens.filter(({ text }) => /[a-z]/i.test(text));
  return (!more && (only?.lemma || only?.word)) || word;
}
