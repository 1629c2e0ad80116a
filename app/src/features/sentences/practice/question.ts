import type { BookSentenceToken, SentenceFamiliarity, SentenceRecord, SentenceUnit } from "@velmo/protocol";
import type { FavoriteQuestion } from "../../../study/favoriteSentences";
import { plainText } from "../../../study/markup";

/** The kinds of sentence practice, by the number that stands in the page's address as `pageIndex`. */
export const sentencePracticeModes = { fill: 4, speak: 6, listenOrder: 11, transOrder: 12 } as const;
export type SentencePracticeMode = keyof typeof sentencePracticeModes;

/** A word or a mark of the sentence. Sentences of media bring less along than those of books. */
export type QuestionToken = Partial<BookSentenceToken> & Pick<BookSentenceToken, "text">;

/** A sentence to practise, wherever it comes from. */
export type SentenceQuestion = {
  id: string | number;
  enContent: string;
  meaning: string;
  detail: QuestionToken[];
  type?: SentenceFamiliarity;
  /** Its place in a book's list. Only there can it be marked familiar. */
  record?: { id: number; sentenceIndex: number };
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

export const questionsOfUnit = ({ id, sentences }: SentenceUnit): SentenceQuestion[] =>
  sentences.map((sentence, sentenceIndex) => ({
    ...question(sentence),
    ...(id !== undefined && { record: { id, sentenceIndex } }),
  }));
export const questionsOfSaved = ({ sentences }: SentenceUnit) => sentences.map(question);

export const englishOf = ({ enContent }: SentenceQuestion) => plainText(enContent);

/** What is printed without a space in it: a word with its marks. */
export type PrintedWord = { text: string; tokens: QuestionToken[] };

/** Belongs to the word before it, even where a careless hand has left a space: `Do n't go !` */
const clings = /^(n['’]t|['’](s|re|ve|ll|d|m)|[.?!,;:])$/i;
const isWordAfterWord = (before: string, text: string) => /[a-z]$/i.test(before) && /^[a-z]/i.test(text);

/** The sentence as it is printed, word by word: `"Well,` `I` `can't` `go."` */
export function printedWords(question: SentenceQuestion): PrintedWord[] {
  const sentence = englishOf(question);
  const tokens = question.detail.filter(({ text }) => text.trim());
  if (!tokens.length)
    return sentence
      .split(/\s+/)
      .filter(Boolean)
      .map((text) => ({ text, tokens: [{ text }] }));
  const words: PrintedWord[] = [];
  let end = 0;
  for (const token of tokens) {
    const text = token.text.trim();
    const at = sentence.indexOf(text, end);
    const before = words.at(-1);
    const isJoined = at === end && !isWordAfterWord(before?.text ?? "", text);
    if (before && (token.merge || isJoined || clings.test(text))) {
      before.text += text;
      before.tokens.push(token);
    } else words.push({ text, tokens: [token] });
    if (at >= 0) end = at + text.length;
  }
  return words;
}

/** What is looked up for it: the form in the dictionary, when the word is only one. */
export function lookedUp({ text, tokens }: PrintedWord) {
  const words = tokens.filter(({ text: part }) => /[a-z]/i.test(part));
  const [only] = words;
  return (words.length === 1 && (only!.lemma || only!.word)) || text.replace(/^[^a-z]+|[^a-z]+$/gi, "") || text;
}
