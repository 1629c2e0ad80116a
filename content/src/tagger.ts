import type { Token } from "./types.ts";

/**
 * A conditional random field: weights for the relations that a word's surroundings speak for, and for relations that
 * follow each other. It weighs whole sentences, so its certainty about one word counts what it makes of the others.
 */
export type TaggerModel = {
  relations: string[];
  /** The relations that words of a tag can have, by their numbers. */
  possible: Record<string, number[]>;
  /**
   * For each feature of a word: its number, how many relations it speaks for or against, and each of these with its weight
   * in hundredths. One long list is read ten times faster than an object with as many entries.
   */
  weights: number[];
  /** For the tag of a word, the weight of each relation after each other one. */
  pairs: Record<string, number[]>;
};
type Word = Pick<Token, "text" | "pos" | "lemma">;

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

/** An error that isn't worth learning from. */
const slight = 0.01;

/** What a tag is in one of two thousand places may be a slip of whoever marked it, and would cost much time. */
const rare = 0.0005;

/** `kindsOf` says what the dictionary knows of a word, whatever its tag. */
export function trainTagger(marked: (Word & { dep: string })[][], kindsOf: (word: string) => string): TaggerModel {
  const relations = [...new Set(marked.flat().map(({ dep }) => dep))];
  const size = relations.length;
  const places: Record<string, number[]> = {};
  for (const { pos, dep } of marked.flat()) (places[pos] ??= []).push(relations.indexOf(dep));
  const possible = Object.fromEntries(
    Object.entries(places).map(([pos, found]) => {
      const times = relations.map((_, relation) => found.filter((one) => one === relation).length);
      return [pos, [...relations.keys()].filter((relation) => times[relation]! > found.length * rare)];
    }),
  );
  const sentences = marked.filter((sentence) =>
    sentence.every(({ pos, dep }) => possible[pos]!.includes(relations.indexOf(dep))),
  );
  // Each feature has a place, which is cheaper to count and to look up a second time.
  const numbers = new Map<number, number>();
  const counts: number[] = [];
  const numberOf = (feature: number) => {
    const number = numbers.get(feature) ?? numbers.size;
    if (number === numbers.size) numbers.set(feature, number);
    counts[number] = (counts[number] ?? 0) + 1;
    return number;
  };
  const features = sentences.map((sentence) =>
    sentence.map((_, at) => Int32Array.from(featuresOf(sentence, at, kindsOf), numberOf)),
  );
  // What was met once or twice may be chance. Each other feature has a row of weights, which begins at its place.
  let rowCount = 0;
  const rows = Int32Array.from(counts, (count) => (count > 2 ? rowCount++ * size : -1));
  const weights = learner(rowCount * size);
  const pairs = Object.fromEntries(Object.keys(possible).map((tag) => [tag, learner(size * size)]));
  const links = Object.fromEntries(Object.keys(possible).map((tag) => [tag, new Float64Array(size * size).fill(1)]));
  const examples = sentences.map((sentence, index) =>
    sentence.map(({ pos, dep }, at) => ({
      pos,
      right: relations.indexOf(dep),
      rows: features[index]![at]!.map((feature) => rows[feature]!).filter((row) => row >= 0),
    })),
  );

  for (let round = 0; round < 3; round++)
    for (const example of shuffled(examples, round)) {
      const words = example.map(({ pos, rows: own }) => {
        const scores = possible[pos]!.map((relation) => {
          let score = 0;
          for (let at = 0; at < own.length; at++) score += weights.values[own[at]! + relation]!;
          return score;
        });
        return { scores, possible: possible[pos]!, links: links[pos]! };
      });
      const found = weigh(words, size);
      const misses = found.map(
        ({ chances }, at) => 1 - chances[possible[example[at]!.pos]!.indexOf(example[at]!.right)]!,
      );
      found.forEach(({ chances, chanceAfter }, at) => {
        const { pos, right, rows: own } = example[at]!;
        const before = example[at - 1];
        if (misses[at]! > slight)
          possible[pos]!.forEach((relation, index) => {
            const error = chances[index]! - Number(relation === right);
            if (Math.abs(error) > slight) for (const row of own) weights.learn(row + relation, error);
          });
        if (before && misses[at]! + misses[at - 1]! > slight)
          possible[before.pos]!.forEach((earlier, other) =>
            possible[pos]!.forEach((relation, index) => {
              const error = chanceAfter(other, index) - Number(relation === right && earlier === before.right);
              if (Math.abs(error) <= slight) return;
              const pair = earlier * size + relation;
              pairs[pos]!.learn(pair, error);
              links[pos]![pair] = Math.exp(pairs[pos]!.values[pair]!);
            }),
          );
      });
    }

  const rounded = (weight: number) => Math.round(weight * 100) / 100;
  const told = (feature: number, row: number) => {
    const speaksFor = relations.flatMap((_, relation) => {
      const hundredths = Math.round(weights.values[row + relation]! * 100);
      return Math.abs(hundredths) < 5 ? [] : [relation, hundredths];
    });
    return speaksFor.length ? [feature, speaksFor.length / 2, ...speaksFor] : [];
  };
  return {
    relations,
    possible,
    weights: [...numbers].flatMap(([feature, number]) => (rows[number]! < 0 ? [] : told(feature, rows[number]!))),
    pairs: Object.fromEntries(Object.entries(pairs).map(([tag, { values }]) => [tag, [...values].map(rounded)])),
  };
}

/** Tells the relation of each word of a sentence, "" where its caption isn't sure. */
export function openTagger({ relations, possible, weights, pairs }: TaggerModel, kindsOf: (word: string) => string) {
  const places = new Map<number, number>();
  for (let at = 0; at < weights.length; at += 2 + 2 * weights[at + 1]!) places.set(weights[at]!, at);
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
        const end = place + 2 + 2 * weights[place + 1]!;
        for (let index = place + 2; index < end; index += 2) scores[weights[index]!]! += weights[index + 1]! / 100;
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

/** Weights that move against their errors; the more one has moved, the less it still does. */
function learner(length: number) {
  const values = new Float32Array(length);
  const moved = new Float32Array(length);
  return {
    values,
    learn(index: number, error: number) {
      moved[index]! += error * error;
      values[index]! -= (0.1 * error) / Math.sqrt(0.01 + moved[index]!);
    },
  };
}

type Weighed = { scores: number[]; possible: number[]; links: Float64Array };

/** The chance of each possible relation of each word, and of it after one of the word before. Nearly all time is spent here. */
function weigh(words: Weighed[], size: number) {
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
function featuresOf(sentence: Word[], at: number, kindsOf: (word: string) => string) {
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

/** The same order in every build, another in every round. */
function shuffled<T>(list: T[], seed: number) {
  const result = [...list];
  let state = seed + 1;
  for (let at = result.length - 1; at > 0; at--) {
    state = (state * 48271) % 2147483647;
    const other = state % (at + 1);
    [result[at], result[other]] = [result[other]!, result[at]!];
  }
  return result;
}
