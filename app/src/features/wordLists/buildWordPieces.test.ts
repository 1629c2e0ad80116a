/*
 * Checks the colours that `buildWordPieces` gives to spelling and phonetic, for syllables and for
 * sounds. Each row compares both results as strings of `text:kind`, so a wrong cut shows as well
 * as a wrong colour.
 */
import type { WordRecord } from "@velmo/protocol";
import { expect, test, vi } from "vitest";
import { readWord } from "../../study/readWord";
import { buildWordPieces } from "./buildWordPieces";

// Without the components that stand at the same door.
vi.mock("../words", () => import("../words/wordParts"));

/**
 * Every field that a case leaves out is an empty string, before `readWord` gets the record.
 */
const word = (fields: object) =>
  readWord({ uk: "", us: "", ukSplit: "", usSplit: "", splitWord: "", ...fields } as WordRecord);
/**
 * A piece without a kind ends in a bare colon, as in `ice cream:`.
 */
const told = (pieces: { text: string; kind?: string }[]) =>
  pieces.map(({ text, kind }) => `${text}:${kind ?? ""}`).join(" ");

const beautiful = word({ word: "beautiful", splitWord: "beau‧ti‧ful", uk: "ˈbjuːtɪfl", ukSplit: "ˈbjuː‧tɪ‧fl" });
/**
 * The sound eɪ holds places 1 and 3, with k at 2 between them: both a and e must become vowels,
 * yet stay separate pieces.
 */
const cake = word({
  word: "cake",
  uk: "keɪk",
  phonics: JSON.stringify([
    { v: 0, break: 0, sound: "k", sound2: "k", position: [0] },
    { v: 1, break: 0, sound: "eɪ", sound2: "eɪ", position: [1, 3] },
    { v: 0, break: 0, sound: "k", sound2: "k", position: [2] },
  ]),
});
const iceCream = word({ word: "ice cream", splitWord: "ice cream", uk: "ˌaɪs ˈkriːm" });

test.each([
  [
    "syllables alternate",
    beautiful,
    1,
    "beau:syllable-a ti:syllable-b ful:syllable-a",
    "ˈbjuː:syllable-a tɪ:syllable-b fl:syllable-a",
  ],
  [
    "a split vowel shares its colour",
    cake,
    2,
    "c:consonant a:vowel k:consonant e:vowel",
    "k:consonant eɪ:vowel k:consonant",
  ],
  [
    "a phrase changes from word to word",
    iceCream,
    1,
    "ice :syllable-a cream:syllable-b",
    "ˌaɪs :syllable-a ˈkriːm:syllable-b",
  ],
  ["a phrase has no sounds of its own", iceCream, 2, "ice cream:", "ˌaɪs ˈkriːm:"],
] as const)("%s", (_, shown, cut, spelling, phonetic) => {
  const pieces = buildWordPieces(shown, cut, "uk");
  expect([told(pieces.spelling), told(pieces.phonetic)]).toEqual([spelling, phonetic]);
});
