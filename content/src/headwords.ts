import { madeData, stateOf } from "./built.ts";
import { formsOf, kindsOf, type Irregular } from "./forms.ts";
import { readManuscript, type Manuscript, type WordRecord } from "./manuscript.ts";
import { openPhonetics, type Pronunciation } from "./phonetics/index.ts";
import type { Content } from "./types.ts";

/** All headwords: what kinds of words they are, how they are said, and what they become in a sentence. */
type Headwords = {
  words: { word: string; brief: { pos: string }[]; mean?: string[]; said: Pronunciation }[];
  forms: Content["forms"];
};

export const readHeadwords = async () => (await madeData("headwords", stateOf(files), build)).read();

const files = [
  ...["dictionary.tsv", "words/", "forms.tsv", "phonetics.tsv", "phrases.txt", "spoken.tsv"],
  "src/headwords.ts",
];

function build(): Headwords {
  const manuscript = readManuscript();
  const records = recordsOf(manuscript);
  const headwords = new Set([...records.keys(), ...manuscript.dictionary.keys()]);
  const pronounce = openPhonetics(headwords, manuscript);
  const words = [...headwords].map((word) => ({
    word,
    brief: (manuscript.dictionary.get(word) ?? []).map(({ pos }) => ({ pos })),
    mean: records.get(word)?.mean.map(partOfSpeech),
    said: pronounce(word),
  }));
  return { words, forms: allForms(manuscript, records, new Map(words.map(({ word, said }) => [word, said]))) };
}

const partOfSpeech = (line: string) => line.split(" ")[0]!;

export const recordsOf = ({ records }: Manuscript) =>
  new Map([...records.values()].flat().map((record) => [record.word, record]));

export function irregularForms({ forms }: Manuscript, records: Map<string, WordRecord>) {
  const irregular = new Map(
    [...records.values()].map((record): [string, Irregular] => [record.word, { ...record.forms }]),
  );
  for (const { form, word, kind } of forms) irregular.set(word, { [kind]: form, ...irregular.get(word) });
  return irregular;
}

function allForms(manuscript: Manuscript, records: Map<string, WordRecord>, sounds: Map<string, Pronunciation>) {
  const irregular = irregularForms(manuscript, records);
  const found = [...manuscript.forms];
  const known = new Set(found.map(({ form, word }) => `${form}\t${word}`));
  for (const [word, said] of sounds) {
    const parts = [
      ...(manuscript.dictionary.get(word)?.map(({ pos }) => pos) ?? []),
      ...(records.get(word)?.mean.map(partOfSpeech) ?? []),
    ];
    for (const [kind, form] of formsOf(word, kindsOf(parts), said, irregular.get(word) ?? {})) {
      if (form === word || known.has(`${form}\t${word}`)) continue;
      known.add(`${form}\t${word}`);
      found.push({ form, word, kind });
    }
  }
  return found;
}
