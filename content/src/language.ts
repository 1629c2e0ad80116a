import { hashOf, madeData, stateOf } from "./built.ts";
import { readGrammar, readManuscript, type Manuscript } from "./manuscript.ts";
import { agreeing, asTaught, openLexicon, tokensOf, type Lexicon } from "./sentences.ts";
import { partOfSpeech, readSounds, recordsOf } from "./sounds.ts";
import { relationsOf, trainTagger, type TaggerModel } from "./tagger.ts";
import type { Content, Token } from "./types.ts";

/** Cuts a sentence into tokens. One that nobody has marked by hand has captions only where they are sure. */
export type Cut = (sentence: string) => Token[];

/** Kept from one start to the next. */
type Learned = {
  /** All headwords with the kinds of words that they are. */
  words: { word: string; brief: { pos: string }[]; mean?: string[] }[];
  forms: Content["forms"];
  tagger: TaggerModel;
};

export async function learnLanguage(): Promise<Learned> {
  const manuscript = readManuscript();
  const records = recordsOf(manuscript);
  const { sounds, forms } = await readSounds();
  const words = [...sounds.keys()].map((word) => ({
    word,
    brief: (manuscript.dictionary.get(word) ?? []).map(({ pos }) => ({ pos })),
    mean: records.get(word)?.mean.map(partOfSpeech),
  }));
  return { words, forms, tagger: await learnedTagger(manuscript, openLexicon(words, forms)) };
}

/** It learns for ten seconds and more from the sentences that are marked by hand, and only when they say something new. */
async function learnedTagger({ grammar }: Manuscript, lexicon: Lexicon) {
  const sentences = grammar.map((tokens) => tokensOf(spelled(tokens), lexicon, tokens));
  const words = new Set(sentences.flat().flatMap(({ text, lemma }) => [text.toLowerCase(), lemma.toLowerCase()]));
  const known = JSON.stringify([sentences, [...words].map(lexicon.kindsOf)]);
  const { read } = await madeData("tagger", stateOf(["src/tagger.ts"], hashOf(known)), () =>
    trainTagger(sentences, lexicon.kindsOf),
  );
  return read();
}

export function openLanguage({ words, forms, tagger }: Learned): Cut {
  const lexicon = openLexicon(words, forms);
  const marked = new Map(readGrammar().map((tokens) => [tokens.map(([text]) => text).join(""), tokens]));
  return (sentence) => {
    const relations = marked.get(sentence.replace(/\s/g, ""));
    const tokens = tokensOf(sentence, lexicon, relations);
    const guessed = relations ? undefined : relationsOf(tagger, tokens, lexicon.kindsOf);
    return tokens.map((token, at) => asTaught(agreeing(guessed ? { ...token, dep: guessed[at]! } : token, lexicon)));
  };
}

/** A marked sentence as it would be typed, near enough for the language model. */
const spelled = (tokens: Manuscript["grammar"][number]) =>
  tokens
    .map(([text]) => text)
    .join(" ")
    .replace(/ (?=n't|'[a-z])/g, "")
    .replace(/(?<=^|[,.!?:] )" /g, '"');
