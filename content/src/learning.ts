import { hashOf, madeData, stateOf } from "./built.ts";
import { readHeadwords } from "./headwords.ts";
import type { Learned } from "./language.ts";
import { readGrammar, readGrammarDrafts, type Manuscript } from "./manuscript.ts";
import { openLexicon, tokensOf, type Lexicon } from "./sentences.ts";
import { trainTagger } from "./tagger.ts";

/** Raise it when other rules cut sentences or tell kinds of words: then all texts are made anew. */
const edition = 4;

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

/** A marked sentence as it would be typed, near enough for the language model. */
const spelled = (tokens: Manuscript["grammar"][number]) =>
  tokens
    .map(([text]) => text)
    .join(" ")
    .replace(/ (?=n't|'[a-z])/g, "")
    .replace(/(?<=^|[,.!?:] )" /g, '"');
