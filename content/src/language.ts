import { hashOf, madeData, stateOf } from "./built.ts";
import { readHeadwords } from "./headwords.ts";
import { readGrammar, readGrammarDrafts, type Manuscript } from "./manuscript.ts";
import { agreeing, asTaught, openLexicon, tokensOf, type Lexicon } from "./sentences.ts";
import { relationsOf, trainTagger, type TaggerModel } from "./tagger.ts";
import type { Content, Token } from "./types.ts";

/** Cuts a sentence into tokens. One that nobody has marked by hand has captions only where they are sure. */
export type Cut = (sentence: string) => Token[];

/** Kept from one start to the next. */
export type Learned = {
  /** All headwords with the kinds of words that they are. */
  words: { word: string; brief: { pos: string }[]; mean?: string[] }[];
  forms: Content["forms"];
  /** Changes with the marks. */
  grammar: string;
  tagger?: TaggerModel;
};

/** Raise it when other rules cut sentences or tell kinds of words: then all texts are made anew. */
const edition = 2;

export async function readLexicon(): Promise<Learned> {
  const { words, forms } = await readHeadwords();
  const grammar = hashOf(JSON.stringify([edition, readGrammar(), readGrammarDrafts()]));
  return { words: words.map(({ word, brief, mean }) => ({ word, brief, mean })), forms, grammar };
}

export const withTagger = async (learned: Learned): Promise<Learned> => ({
  ...learned,
  tagger: await learnedTagger(openLexicon(learned.words, learned.forms)),
});

/** It learns for ten seconds and more from the sentences that are marked by hand, and only when they say something new. */
async function learnedTagger(lexicon: Lexicon) {
  const sentences = readGrammar().map((tokens) => tokensOf(spelled(tokens), lexicon, tokens));
  const words = new Set(sentences.flat().flatMap(({ text, lemma }) => [text.toLowerCase(), lemma.toLowerCase()]));
  const known = JSON.stringify([sentences, [...words].map(lexicon.kindsOf)]);
  const { read } = await madeData("tagger", stateOf(["src/tagger.ts"], hashOf(known)), () =>
    trainTagger(sentences, lexicon.kindsOf),
  );
  return read();
}

export function openCut({ words, forms, tagger }: Learned): Cut {
  const lexicon = openLexicon(words, forms);
  const marked = new Map(
    [...readGrammar(), ...readGrammarDrafts()].map((tokens) => [tokens.map(([text]) => text).join(""), tokens]),
  );
  return (sentence) => {
    const relations = marked.get(sentence.replace(/\s/g, ""));
    const tokens = tokensOf(sentence, lexicon, relations);
    const guessed = relations || !tagger ? undefined : relationsOf(tagger, tokens, lexicon.kindsOf);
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
