import { clozeSpecOf } from "@velmo/rules";
import { formLabels, formsOf, kindsOf, type Irregular } from "./forms.ts";
import type { FormKind, Manuscript, WordRecord } from "./manuscript.ts";
import { couldBothBeRight, optionsFrom, type OptionWord } from "./options.ts";
import type { Pronunciation } from "./phonetics/index.ts";
import type { TaughtWord, Token } from "./types.ts";

const optionCount = 7;

/** What the steps before have found out, for all words. */
export type Found = {
  manuscript: Manuscript;
  irregular: Map<string, Irregular>;
  optionWords: Map<string, OptionWord>;
  tokensOf(sentence: string): Token[];
};

/** The full record of a word that stands in a book. */
export function taughtWord(record: WordRecord, said: Pronunciation, found: Found): TaughtWord {
  const {
    word,
    mean,
    short,
    english,
    memory = "",
    phrases = [],
    synonyms = [],
    antonyms = [],
    family = [],
    picture = "",
  } = record;
  const forms = shownForms(record, said, found);
  const examples = record.examples.map(([sentence, meaning]) => ({
    sentence,
    meaning,
    tokens: found.tokensOf(sentence),
  }));
  return {
    ...{ mean, short, english, memory, phrases, synonyms, antonyms, family, picture, forms, examples },
    ...{ split: said.split, phonics: said.phonics, phonemes: said.phonemes },
    practice: practiceOf(word, examples, forms),
    parts: record.parts ? partsOf(record.parts) : null,
    options: temptingOptions(record, found.optionWords),
    depth: found.manuscript.depth.get(word) ?? null,
  };
}

function shownForms(record: WordRecord, said: Pronunciation, { manuscript, irregular }: Found) {
  const { verb, plural, comparative } = manuscript.withoutForms;
  const parts = record.mean.map((line) => line.split(" ")[0]!);
  // "These" stands in the record of "this", though other determiners have no plural.
  const kinds = new Set([...kindsOf(parts), ...(Object.keys(record.forms ?? {}) as FormKind[])]);
  const forms = formsOf(record.word, [...kinds], said, { ...irregular.get(record.word), ...record.forms });
  const missing = (kind: string) =>
    (kind === "plural" ? plural : /ative$/.test(kind) ? comparative : verb).has(record.word);
  return forms.filter(([kind]) => !missing(kind)).map(([kind, form]): [string, string] => [formLabels[kind], form]);
}

/** The first example in which the word leaves a clear gap. */
function practiceOf(
  word: string,
  examples: TaughtWord["examples"],
  forms: TaughtWord["forms"],
): TaughtWord["practice"] {
  const exchange = forms.map((form) => form.join(":"));
  const gaps = examples.map((example) => ({
    ...example,
    cloze: clozeSpecOf(example.tokens, example.sentence, word, word, exchange),
  }));
  const practice = gaps.find(({ cloze }) => cloze.status === "ready") ?? gaps[0]!;
  return { ...practice, form: practice.cloze.answer || word };
}

function partsOf({ explain, ...parts }: NonNullable<WordRecord["parts"]>): TaughtWord["parts"] {
  const named = Object.entries(parts).map(([name, [text, meaning]]) => [name, { text, meaning }] as const);
  return { ...Object.fromEntries(named), ...(explain && { explain }) };
}

/** What learners mix up with the word comes first; the rest looks or sounds like it. */
function temptingOptions(record: WordRecord, optionWords: Map<string, OptionWord>) {
  const target = optionWords.get(record.word)!;
  const confused: OptionWord[] = [];
  for (const [word, meaning] of record.confuse) {
    const known = optionWords.get(word);
    const option = { word, meaning, meanings: [meaning], sounds: known?.sounds ?? [], near: [], stage: target.stage };
    if (![target, ...confused].some((other) => couldBothBeRight(other, option))) confused.push(option);
  }
  // Most words have nothing in common with it; they needn't be compared letter by letter.
  const [first, end, isPhrase] = [record.word[0], record.word.slice(-2), record.word.includes(" ")];
  const alike = [...optionWords.values()].filter(
    ({ word }) => word[0] === first || word.endsWith(end) || (isPhrase && word.includes(" ")),
  );
  const options = optionsFrom(target, alike, optionCount, confused);
  return options.length === optionCount
    ? options
    : optionsFrom(target, [...optionWords.values()], optionCount, confused);
}
