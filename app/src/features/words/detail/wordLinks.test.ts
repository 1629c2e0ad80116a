import type { RelatedWord } from "@velmo/protocol";
import { expect, test } from "vitest";
import { piecesOf, type CardPiece, type WordLink } from "./wordLinks";

const shown = (pieces: CardPiece[]) => pieces.map(({ text, shared }) => (shared ? `[${text}]` : text)).join(" ");
const found = (word: string, fields: Partial<RelatedWord>) => ({
  word,
  wordId: 1,
  uk: "uk",
  wordExplain: "",
  zrpd: "",
  phonetics: "",
  cigen: "",
  ...fields,
});
const link = (by: WordLink["by"], key: string): WordLink => ({ by, key, label: key, note: "" });

test.each([
  [
    "both halves of a split vowel stand out",
    found("make", { zrpd: "|m+m|eɪ+a-e|k+k|" }),
    link("letters", "eɪ+a-e"),
    "m [a] k [e]",
    "m [eɪ] k",
  ],
  [
    "the same letters with another sound don't",
    found("cat", { zrpd: "k+c|æ+a|t+t" }),
    link("letters", "eɪ+a"),
    "c a t",
    "k æ t",
  ],
  ["a word that isn't cut", found("cat", {}), link("letters", "æ+a"), "cat", "uk"],
  ["a sound however it is written", found("no", { phonetics: "n_front|əʊ" }), link("phoneme", "əʊ"), "no", "n [əʊ]"],
  [
    "a shared piece",
    found("telephone", {
      cigen: '{"prefix":{"detail":"tele","explain":"远"},"stem":{"detail":"phone","explain":"声音"}}',
    }),
    link("affix", "tele"),
    "telephone",
    "[tele 远]  +  phone 声音",
  ],
])("%s", (_, word, by, spelling, under) => {
  const pieces = piecesOf(word, by);
  expect([shown(pieces.spelling), shown(pieces.under)]).toEqual([spelling, under]);
});
