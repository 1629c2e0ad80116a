import { readFileSync } from "node:fs";
import { brotliDecompressSync } from "node:zlib";
import { contentFolder } from "./manuscript.ts";
import type { Token } from "./types.ts";

/**
 * A conditional random field: weights for the relations that a word's surroundings speak for, and for relations that
 * follow each other. It weighs whole sentences, so its certainty about one word counts what it makes of the others.
 */
export type TaggerModel = {
  relations: string[];
  /** The relations that words of a tag can have, by their numbers. */
  possible: Record<string, number[]>;
  /** What is known of a word's surroundings: the number of each feature, counted from the one before it. */
  features: number[];
  /** How many relations each of them speaks for or against; then these in a row, and their weights in hundredths. */
  counts: number[];
  spokenFor: number[];
  weights: number[];
  /** For the tag of a word, the weight of each relation after each other one. */
  pairs: Record<string, number[]>;
};
export type Word = Pick<Token, "text" | "pos" | "lemma">;

export const taggerFile = `${contentFolder}tagger.json.br`;
/** What `train.ts` has learned from `grammar.txt`. */
export const readTagger = () =>
  JSON.parse(brotliDecompressSync(readFileSync(taggerFile)).toString("utf8")) as TaggerModel;

/** Relations under one Chinese caption, so that taking one for the other is no mistake to a reader. */
const captions = [
  "nsubj nsubjpass csubj",
  "pobj dative",
  "ccomp advcl",
  "xcomp acomp pcomp",
  "amod acl advmod nummod npadvmod quantmod",
  "aux auxpass",
  "punct predet",
];
const captionOf = (relation: string) => captions.find((group) => group.split(" ").includes(relation)) ?? relation;

/** How sure a caption must be before it is shown: none is allowed, a wrong one is not. */
const sure = 0.985;

/** Tells the relation of each word of a sentence, "" where its caption isn't sure. */
export function openTagger(model: TaggerModel, kindsOf: (word: string) => string) {
  const { relations, possible, pairs } = model;
  const spokenFor = Uint8Array.from(model.spokenFor);
  const weights = Int16Array.from(model.weights);
  /** Where the relations of a feature begin, and behind its last one those of the next. */
  const begins = new Int32Array(model.counts.length + 1);
  const places = new Map<number, number>();
  let feature = 0;
  model.features.forEach((distance, place) => {
    places.set((feature += distance), place);
    begins[place + 1] = begins[place]! + model.counts[place]!;
  });
  const all = [...relations.keys()];
  /** For each tag, how much its relations are drawn to each one before. */
  const links: Record<string, Float64Array> = {};
  const linksOf = (pos: string) =>
    (links[pos] ??= Float64Array.from(pairs[pos] ?? { length: relations.length ** 2 }, (pair) => Math.exp(pair ?? 0)));

  return (sentence: Word[]): string[] => {
    const words = sentence.map(({ pos }, at) => {
      const scores = relations.map(() => 0);
      for (const feature of featuresOf(sentence, at, kindsOf)) {
        const place = places.get(feature);
        if (place === undefined) continue;
        for (let at = begins[place]!; at < begins[place + 1]!; at++) scores[spokenFor[at]!]! += weights[at]! / 100;
      }
      const own = possible[pos] ?? all;
      return { scores: own.map((relation) => scores[relation]!), possible: own, links: linksOf(pos) };
    });
    return weigh(words, relations.length).map(({ chances }, at) => {
      const names = words[at]!.possible.map((relation) => relations[relation]!);
      const best = names[chances.indexOf(Math.max(...chances))]!;
      const chance = names.reduce(
        (sum, name, index) => sum + (captionOf(name) === captionOf(best) ? chances[index]! : 0),
        0,
      );
      return chance >= sure && best !== "dep" ? best : "";
    });
  };
}

type Weighed = { scores: number[]; possible: number[]; links: Float64Array };

/** The chance of each possible relation of each word, and of it after one of the word before. Nearly all time is spent here. */
export function weigh(words: Weighed[], size: number) {
  const own = words.map(({ scores }) => {
    const most = Math.max(...scores);
    return Float64Array.from(scores, (score) => Math.exp(score - most));
  });
  // What the words up to this one speak for, then what those behind it do.
  const upTo = own.map((scores) => Float64Array.from(scores));
  for (let at = 0; at < words.length; at++) {
    const reached = upTo[at]!;
    const { possible, links } = words[at]!;
    const before = words[at - 1]?.possible;
    let all = 0;
    for (let index = 0; index < reached.length; index++) {
      let drawn = before ? 0 : 1;
      for (let other = 0; other < (before?.length ?? 0); other++)
        drawn += upTo[at - 1]![other]! * links[before![other]! * size + possible[index]!]!;
      all += reached[index]! *= drawn;
    }
    for (let index = 0; index < reached.length; index++) reached[index]! /= all;
  }
  const onward = own.map((scores) => Float64Array.from(scores));
  const leading = own.map((scores) => new Float64Array(scores.length).fill(1));
  for (let at = words.length - 1; at > 0; at--) {
    const { possible, links } = words[at]!;
    const before = words[at - 1]!.possible;
    for (let index = 0; index < possible.length; index++) onward[at]![index]! *= leading[at]![index]!;
    let all = 0;
    for (let other = 0; other < before.length; other++) {
      let drawn = 0;
      for (let index = 0; index < possible.length; index++)
        drawn += links[before[other]! * size + possible[index]!]! * onward[at]![index]!;
      leading[at - 1]![other] = drawn;
      all += upTo[at - 1]![other]! * drawn;
    }
    for (let other = 0; other < before.length; other++) leading[at - 1]![other]! /= all;
    for (let index = 0; index < possible.length; index++) onward[at]![index]! /= all;
  }
  return words.map(({ possible, links }, at) => ({
    chances: upTo[at]!.map((chance, index) => chance * leading[at]![index]!),
    chanceAfter: (other: number, index: number) =>
      upTo[at - 1]![other]! * links[words[at - 1]!.possible[other]! * size + possible[index]!]! * onward[at]![index]!,
  }));
}

/** A text as a number: a feature joins several, a million times over. */
function codeOf(text: string) {
  let code = 0;
  for (let at = 0; at < text.length; at++) code = (Math.imul(code, 31) + text.charCodeAt(at)) | 0;
  return code;
}

/** What speaks for a word's relation: the place in the list, and what stands in its surroundings, as one number each. */
export function featuresOf(sentence: Word[], at: number, kindsOf: (word: string) => string) {
  const textAt = (offset: number) => sentence[at + offset]?.text.toLowerCase() ?? "-";
  const word = (offset: number) => codeOf(textAt(offset));
  const tag = (offset: number) => codeOf(sentence[at + offset]?.pos ?? "-");
  const kinds = (offset: number) => codeOf(sentence[at + offset] ? kindsOf(textAt(offset)) : "-");
  const before = sentence.slice(sentence.slice(0, at).findLastIndex(({ pos }) => pos === "PUNCT") + 1, at);
  const verbs = Math.min(before.filter(isVerb).length, 2);
  const nouns = Math.min(before.filter(({ pos }) => /^(NOUN|PRON|PROPN)$/.test(pos)).length, 2);
  const toVerb = Math.min(sentence.slice(at + 1).findIndex(isVerb), 2);
  const isLast = Number(toVerb < 0);
  const sinceVerb = codeOf(
    before
      .slice(before.findLastIndex(isVerb) + 1)
      .slice(-4)
      .map(({ pos }) => pos)
      .join(" "),
  );
  // "is a dog" and "has a dog"
  const lastVerb = codeOf(sentence.slice(0, at).findLast(isVerb)?.lemma ?? "");
  const verb = before.findLast(isVerb);
  const verbKind = codeOf(verb ? (linkingVerbs.has(verb.text.toLowerCase()) ? "be" : verb.pos) : "");
  const governor = before.findLast((other) => other.pos === "ADP" || other.pos === "NOUN" || isVerb(other));
  const opener = codeOf(before.find(({ text }) => openers.has(text.toLowerCase()))?.text.toLowerCase() ?? "");
  // "was made" and "was first made"
  const last = codeOf(sentence.slice(0, at).findLast(isNoAside)?.text.toLowerCase() ?? "");
  const next =
    sentence
      .slice(at + 1)
      .find(isNoAside)
      ?.text.toLowerCase() ?? "";
  const end = codeOf(sentence.slice(at).find(({ text }) => /^[.!?]$/.test(text))?.text ?? "");
  const ending = codeOf(textAt(0).slice(-3));
  const [own, ownTag, ownKinds] = [word(0), tag(0), kinds(0)];
  const [tagBefore, tagBehind, kindsBefore, kindsBehind] = [tag(-1), tag(1), kinds(-1), kinds(1)];

  const features: number[] = [];
  const add = (a = 0, b = 0, c = 0, d = 0) => {
    let code = features.length + 1;
    for (const part of [a, b, c, d]) {
      code = Math.imul(code ^ part, 0x9e3779b1);
      code ^= code >>> 15;
    }
    features.push(code & 0x3fffffff);
  };
  add();
  add(own);
  add(ending, ownTag);
  add(word(-1), ownTag);
  add(word(-1), own);
  add(word(1), ownTag);
  add(own, word(1));
  add(ownTag);
  add(tagBefore, ownTag);
  add(ownTag, tagBehind);
  add(tagBefore, ownTag, tagBehind);
  add(ownTag, tagBehind, tag(2));
  add(tag(-2), tagBefore, ownTag);
  add(ownKinds);
  add(ownKinds, ownTag);
  add(kindsBefore, ownKinds);
  add(ownKinds, kindsBehind);
  add(kindsBefore, ownKinds, kindsBehind);
  add(ownKinds, kindsBehind, kinds(2));
  add(kinds(-2), kindsBefore, ownKinds);
  add(last, ownKinds);
  add(last, ending);
  add(own, codeOf(kindsOf(next)));
  add(own, codeOf(next.slice(-3)));
  add(lastVerb, ownTag);
  add(lastVerb, sinceVerb, ownTag);
  add(sinceVerb, ownTag, tagBehind);
  add(sinceVerb, own);
  add(verbKind, sinceVerb, ownTag);
  add(verbKind, sinceVerb, ownTag, tagBehind);
  add(verbKind, sinceVerb, ownKinds);
  add(codeOf(governor?.text.toLowerCase() ?? ""), ownTag);
  add(verbs, isLast, ownTag);
  add(verbs, nouns, toVerb, ownTag);
  add(opener, verbs, ownTag);
  add(opener, isLast, ownTag);
  add(Math.min(before.length, 3), ownTag, end);
  add(Math.min(before.length, 2), own, end);
  return features;
}

const isVerb = ({ pos }: Word) => pos === "VERB" || pos === "AUX";

const isNoAside = ({ pos }: Word) => pos !== "ADV" && pos !== "PART";

const linkingVerbs = new Set("am is are was were be been being 'm 's 're become became".split(" "));

/** What a clause within a sentence begins with. */
const openers = new Set(
  "when if because that what who which whose whom why whether since unless though whenever wherever how where while before after until although as so than".split(
    " ",
  ),
);
