import { cutMarks } from "@velmo/rules";
import type { LineToken } from "../../../study/lineWords";
import { lookedUp, wordsOf, type SentenceQuestion } from "./question";

/** 2: every word is missing; otherwise those that the learner wants to work on. */
export const wholeSentence = 2;

const meaningful = ["NOUN", "VERB", "ADJ"];
/** The word that carries most of a sentence's meaning: the longest of those that aren't there for the grammar alone. */
export function contentWord({ detail }: SentenceQuestion) {
  const words = detail.filter(({ text }) => /^[a-z]/i.test(text));
  const full = words.filter(({ text, pos = "" }) => text.length > 2 && meaningful.includes(pos));
  return (full.length ? full : words).toSorted((a, b) => b.text.length - a.text.length)[0];
}

export type IsAsked = (token: LineToken) => boolean;

/** A piece of the line: a word, or the marks and digits beside it. */
export type Piece = {
  text: string;
  /** What a tap looks up; "" for marks. */
  word: string;
  /** Missing: to be written. */
  hidden: boolean;
  /** Printed right behind the piece before. */
  merge: boolean;
  answer: string;
};

/**
 * The line with its gaps. `standsOut` names the words that this learner works on; without it (sentences that no book
 * knows) it is the token with an `id`, and at least the first word.
 */
export function gapLine(question: SentenceQuestion, level: number, standsOut?: IsAsked): Piece[] {
  const isTarget: IsAsked = standsOut ?? (({ id }) => Number(id) > 0);
  const words = wordsOf(question);
  const pieces = words.flatMap((printed, place): Piece[] => {
    const { tokens, start } = printed;
    const isAsked = level === wholeSentence || tokens.some((token) => /[a-z]/i.test(token.text) && isTarget(token));
    const [before, letters, after] = cutMarks(printed);
    const isWord = /[a-z]/i.test(letters);
    return [
      { text: before, word: "", hidden: false },
      { text: letters, word: isWord ? lookedUp(printed) : "", hidden: isWord && isAsked },
      { text: after, word: "", hidden: false },
    ]
      .filter(({ text }) => text)
      .map((piece, at) => ({ ...piece, answer: "", merge: at > 0 || words[place - 1]?.end === start }));
  });
  if (!standsOut && !pieces.some(({ hidden }) => hidden)) {
    const first = pieces.find(({ word }) => word);
    if (first) first.hidden = true;
  }
  return pieces;
}

/** "é" is typed as e. */
const bare = (text: string) => text.normalize("NFD").replace(/\p{M}/gu, "");
const normal = (text: string) => bare(text).trim().replace(/[’‘]/g, "'").replaceAll("\u2011", "-").toLowerCase();
export const isFilledRight = ({ text, answer }: Piece) => normal(answer) === normal(text);

const isMark = (character: string | undefined) => character !== undefined && !/[a-z]/i.test(bare(character));
const mostLetters = (text: string) => Math.max(24, text.length + 8);

/** A typed letter. It takes the case of its place; what no key has comes by itself: apostrophe, hyphen, the figures of MP3. */
export function typed({ text, answer }: Piece, letter: string) {
  let written = answer;
  while (isMark(text[written.length])) written += text[written.length];
  const asked = bare(text[written.length] ?? "");
  written += /[A-Z]/.test(asked) ? letter.toUpperCase() : letter.toLowerCase();
  const rest = text.slice(written.length);
  if (!/[a-z]/i.test(bare(rest))) written += rest;
  return written.slice(0, mostLetters(text));
}
/** A letter goes, and with it the marks that came by themselves. */
export function deleted({ text, answer }: Piece) {
  const isGiven = (at: number) => isMark(text[at]) && isMark(answer[at]);
  let end = answer.length;
  while (end > 0 && isGiven(end - 1)) end--;
  end--;
  while (end > 0 && isGiven(end - 1)) end--;
  return answer.slice(0, Math.max(0, end));
}
/** A handwritten piece goes on where the answer ends; the whole word, or one after a wrong answer, begins anew. */
export function handwritten(piece: Piece, text: string, isWrong: boolean) {
  const isWhole = normal(text) === normal(piece.text);
  return (isWrong || isWhole ? text : piece.answer + text).slice(0, mostLetters(piece.text));
}
/** What a hand has still to write for the gap to be right. */
export function missing({ text, answer }: Piece, isWrong: boolean) {
  return !isWrong && answer && normal(text).startsWith(normal(answer)) ? text.slice(answer.length) : text;
}
