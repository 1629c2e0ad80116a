/*
 * Checks how a sentence is cut into gaps and how an answer is written into them. Whole lines go
 * through `gapLine` and are compared as one string; single gaps are built by hand and passed to
 * the functions for typing, deleting, handwriting and judging.
 */
import { expect, test } from "vitest";
import {
  contentWord,
  gapLine,
  handwritten,
  isFilledRight,
  missing,
  typed,
  deleted,
  wholeSentence,
  type Piece,
} from "./gaps";
import type { LineToken } from "../../../study/lineWords";
import type { SentenceQuestion } from "./question";

const question = (enContent: string, detail: SentenceQuestion["detail"] = []): SentenceQuestion => ({
  id: 1,
  enContent,
  meaning: "",
  detail,
});
/**
 * "+" stands for a piece printed right behind the one before, brackets for a gap: `" +[Sorry] +,`
 * is a mark, a hidden word and a comma without spaces.
 */
const shown = (pieces: Piece[]) =>
  pieces.map(({ text, hidden, merge }) => `${merge ? "+" : ""}${hidden ? `[${text}]` : text}`).join(" ");

/**
 * "it" and "'s" are two tokens of one printed word, and only the first has `error`; one matching
 * token is enough to hide the whole of "it's".
 */
const diary = question('"Sorry, it\'s well-known."', [
  { text: '"' },
  { text: "Sorry", merge: true },
  { text: ",", merge: true },
  { text: "it", error: true },
  { text: "'s", merge: true },
  { text: "well", book: true },
  { text: "-", merge: true },
  { text: "known", merge: true },
  { text: ".", merge: true },
  { text: '"', merge: true },
]);

test.each([
  ["all words, never their marks", diary, wholeSentence, () => false, '" +[Sorry] +, [it\'s] [well-known] +."'],
  [
    "the words that she gets wrong",
    diary,
    1,
    (token: LineToken) => token.error === true,
    '" +Sorry +, [it\'s] well-known +."',
  ],
  ["nothing, when nothing stands out", diary, 1, () => false, '" +Sorry +, it\'s well-known +."'],
  ["without a selection at least the first word", question("It's 5 o'clock."), 1, undefined, "[It's] 5 o'clock +."],
  ["digits are no gap", question("It's 5 o'clock."), wholeSentence, undefined, "[It's] 5 [o'clock] +."],
] as const)("missing from the line: %s", (_, sentence, level, standsOut, line) =>
  expect(shown(gapLine(sentence, level, standsOut))).toBe(line),
);

// "Elizabeth" is longer than "tired" but a PROPN, and "still" an ADV, so neither is among the
// words that carry meaning.
test.each([
  ["the longest word with a meaning", "I/PRON 'm/AUX still/ADV tired/ADJ ,/PUNCT Elizabeth/PROPN", "tired"],
  ["any word, when there is none", "It/PRON is/AUX his/PRON ./PUNCT", "his"],
  ["nothing without letters", "3/NUM !/PUNCT", undefined],
])("a beginner is asked for %s", (_, tagged, word) => {
  const detail = tagged.split(" ").map((one) => ({ text: one.split("/")[0]!, pos: one.split("/")[1] }));
  expect(contentWord(question("", detail))?.text).toBe(word);
});

const gap = (text: string, answer = ""): Piece => ({ text, answer, word: text, hidden: true, merge: false });

// Curly apostrophes and outer spaces are evened out before comparing, but a left-out hyphen stays
// an error.
test.each([
  ["don't", "Don’t ", true],
  ["well-known", "wellknown", false],
  ["brushing", "brashing", false],
])("%s answered with %s", (text, answer, isRight) => expect(isFilledRight(gap(text, answer))).toBe(isRight));

test("a word with marks is typed by its letters, and taken back the same way", () => {
  const piece = gap("I'm");
  // "i" becomes "I" by the case of its place; at "m" the apostrophe is put in first, then the
  // letter.
  for (const letter of "im") piece.answer = typed(piece, letter);
  expect(piece.answer).toBe("I'm");
  // Taking back "m" takes the apostrophe too, which leaves "I".
  piece.answer = deleted(piece);
  expect(piece.answer).toBe("I");
});

test("a word is written in pieces, or anew after a wrong answer", () => {
  expect(missing(gap("brushing", "brush"), false)).toBe("ing");
  expect(handwritten(gap("brushing", "brush"), "ing", false)).toBe("brushing");
  expect(handwritten(gap("brushing", "brash"), "brush", true)).toBe("brush");
  // The whole word replaces the beginning; appended, it would give "brushbrushing".
  expect(handwritten(gap("brushing", "brush"), "brushing", false)).toBe("brushing");
});
