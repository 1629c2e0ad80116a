import type { Token } from "./types.ts";

/**
 * A conditional random field: weights for the relations that a word's surroundings speak for, and for relations that
 * follow each other. It weighs whole sentences, so its certainty about one word counts what it makes of the others.
 */
export type TaggerModel = {
  relations: string[];
  /** The relations that words of a tag can have, by their numbers. */
  possible: Record<string, number[]>;
  /** For each feature of a word, a relation and its weight in turn. */
  weights: Record<string, number[]>;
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

/** `kindsOf` says what the dictionary knows of a word, whatever its tag. */
export function trainTagger(sentences: (Word & { dep: string })[][], kindsOf: (word: string) => string): TaggerModel {
  const relations = [...new Set(sentences.flat().map(({ dep }) => dep))];
  const size = relations.length;
  const possible: Record<string, number[]> = {};
  for (const { pos, dep } of sentences.flat()) {
    const numbers = (possible[pos] ??= []);
    if (!numbers.includes(relations.indexOf(dep))) numbers.push(relations.indexOf(dep));
  }
  const features = sentences.map((sentence) => sentence.map((_, at) => featuresOf(sentence, at, kindsOf)));
  const counts = new Map<string, number>();
  for (const feature of features.flat(2)) counts.set(feature, (counts.get(feature) ?? 0) + 1);
  // What was met once or twice may be chance. Each feature has a row of weights, which begins at its number.
  const rows = new Map(
    [...counts.keys()].filter((feature) => counts.get(feature)! > 2).map((feature, index) => [feature, index * size]),
  );
  const weights = learner(rows.size * size);
  const pairs = Object.fromEntries(Object.keys(possible).map((tag) => [tag, learner(size * size)]));
  const examples = sentences.map((sentence, index) =>
    sentence.map(({ pos, dep }, at) => ({
      pos,
      right: relations.indexOf(dep),
      rows: features[index]![at]!.flatMap((feature) => rows.get(feature) ?? []),
    })),
  );

  for (let round = 0; round < 3; round++)
    for (const example of shuffled(examples, round)) {
      const words = example.map(({ pos, rows: own }) => {
        const scores = possible[pos]!.map((relation) => {
          let score = 0;
          for (const row of own) score += weights.values[row + relation]!;
          return score;
        });
        return { scores, possible: possible[pos]!, pairs: pairs[pos]!.values };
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
              if (Math.abs(error) > slight) pairs[pos]!.learn(earlier * size + relation, error);
            }),
          );
      });
    }

  const rounded = (weight: number) => Math.round(weight * 100) / 100;
  const told = (row: number) =>
    relations.flatMap((_, relation) => {
      const weight = rounded(weights.values[row + relation]!);
      return Math.abs(weight) < 0.05 ? [] : [relation, weight];
    });
  return {
    relations,
    possible,
    weights: Object.fromEntries([...rows].map(([feature, row]) => [feature, told(row)])),
    pairs: Object.fromEntries(Object.entries(pairs).map(([tag, { values }]) => [tag, [...values].map(rounded)])),
  };
}

/** The relation of each word, "" where its caption isn't sure. */
export function relationsOf(model: TaggerModel, sentence: Word[], kindsOf: (word: string) => string): string[] {
  const { relations } = model;
  const words = sentence.map(({ pos }, at) => {
    const scores = relations.map(() => 0);
    for (const feature of featuresOf(sentence, at, kindsOf)) {
      const weights = model.weights[feature] ?? [];
      for (let index = 0; index < weights.length; index += 2) scores[weights[index]!]! += weights[index + 1]!;
    }
    const possible = model.possible[pos] ?? [...relations.keys()];
    return { scores: possible.map((relation) => scores[relation]!), possible, pairs: model.pairs[pos] ?? [] };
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

type Weighed = { scores: number[]; possible: number[]; pairs: ArrayLike<number> };

/** The chance of each possible relation of each word, and of it after one of the word before. */
function weigh(words: Weighed[], size: number) {
  const own = words.map(({ scores }) => {
    const most = Math.max(...scores);
    return scores.map((score) => Math.exp(score - most));
  });
  const links = words.map(({ pairs, possible }, at) =>
    (words[at - 1]?.possible ?? []).map((earlier) =>
      possible.map((relation) => Math.exp(pairs[earlier * size + relation] ?? 0)),
    ),
  );
  // What the words up to this one speak for, then what those behind it do.
  const upTo = own.map(share);
  for (let at = 1; at < words.length; at++) {
    const reached = own[at]!.map(() => 0);
    upTo[at - 1]!.forEach((chance, other) =>
      links[at]![other]!.forEach((link, index) => (reached[index]! += chance * link)),
    );
    upTo[at] = share(times(own[at]!, reached));
  }
  const onward = [...own];
  const leading = own.map((scores) => scores.map(() => 1));
  for (let at = words.length - 1; at > 0; at--) {
    onward[at] = times(own[at]!, leading[at]!);
    leading[at - 1] = links[at]!.map((link) => sum(times(link, onward[at]!)));
    const all = sum(times(upTo[at - 1]!, leading[at - 1]!));
    leading[at - 1] = leading[at - 1]!.map((chance) => chance / all);
    onward[at] = onward[at]!.map((chance) => chance / all);
  }
  return words.map((_, at) => ({
    chances: times(upTo[at]!, leading[at]!),
    chanceAfter: (other: number, index: number) =>
      upTo[at - 1]![other]! * links[at]![other]![index]! * onward[at]![index]!,
  }));
}

const sum = (values: number[]) => values.reduce((total, value) => total + value, 0);
const times = (some: number[], others: number[]) => some.map((value, index) => value * others[index]!);
const share = (values: number[]) => {
  const all = sum(values);
  return values.map((value) => value / all);
};

function featuresOf(sentence: Word[], at: number, kindsOf: (word: string) => string) {
  const word = (offset: number) => sentence[at + offset]?.text.toLowerCase() ?? "-";
  const tag = (offset: number) => sentence[at + offset]?.pos ?? "-";
  const kinds = (offset: number) => (sentence[at + offset] ? kindsOf(word(offset)) : "-");
  const before = sentence.slice(sentence.slice(0, at).findLastIndex(({ pos }) => pos === "PUNCT") + 1, at);
  const verbs = Math.min(before.filter(isVerb).length, 2);
  const nouns = Math.min(before.filter(({ pos }) => /^(NOUN|PRON|PROPN)$/.test(pos)).length, 2);
  const toVerb = Math.min(sentence.slice(at + 1).findIndex(isVerb), 2);
  const sinceVerb = before
    .slice(before.findLastIndex(isVerb) + 1)
    .slice(-4)
    .map(({ pos }) => pos)
    .join(" ");
  // "is a dog" and "has a dog"
  const lastVerb = sentence.slice(0, at).findLast(isVerb)?.lemma;
  const verb = before.findLast(isVerb);
  const verbKind = verb && linkingVerbs.has(verb.text.toLowerCase()) ? "be" : verb?.pos;
  const governor = before
    .findLast((other) => other.pos === "ADP" || other.pos === "NOUN" || isVerb(other))
    ?.text.toLowerCase();
  const opener = before.find(({ text }) => openers.has(text.toLowerCase()))?.text.toLowerCase();
  // "was made" and "was first made"
  const last = sentence.slice(0, at).findLast(isNoAside)?.text.toLowerCase();
  const next =
    sentence
      .slice(at + 1)
      .find(isNoAside)
      ?.text.toLowerCase() ?? "";
  const end = sentence.slice(at).find(({ text }) => /^[.!?]$/.test(text))?.text;
  return [
    "any",
    `w ${word(0)}`,
    `s ${word(0).slice(-3)} ${tag(0)}`,
    `w-1 ${word(-1)} ${tag(0)}`,
    `w-1w ${word(-1)} ${word(0)}`,
    `w+1 ${word(1)} ${tag(0)}`,
    `w+1w ${word(0)} ${word(1)}`,
    `t ${tag(0)}`,
    `t-1 ${tag(-1)} ${tag(0)}`,
    `t+1 ${tag(0)} ${tag(1)}`,
    `t±1 ${tag(-1)} ${tag(0)} ${tag(1)}`,
    `t++ ${tag(0)} ${tag(1)} ${tag(2)}`,
    `t-- ${tag(-2)} ${tag(-1)} ${tag(0)}`,
    `k ${kinds(0)}`,
    `kt ${kinds(0)} ${tag(0)}`,
    `k-1 ${kinds(-1)} ${kinds(0)}`,
    `k+1 ${kinds(0)} ${kinds(1)}`,
    `k±1 ${kinds(-1)} ${kinds(0)} ${kinds(1)}`,
    `k++ ${kinds(0)} ${kinds(1)} ${kinds(2)}`,
    `k-- ${kinds(-2)} ${kinds(-1)} ${kinds(0)}`,
    `last ${last} ${kinds(0)}`,
    `lasts ${last} ${word(0).slice(-3)}`,
    `next ${word(0)} ${kindsOf(next)}`,
    `nexts ${word(0)} ${next.slice(-3)}`,
    `v ${lastVerb} ${tag(0)}`,
    `vp ${lastVerb} ${sinceVerb} ${tag(0)}`,
    `p ${sinceVerb} ${tag(0)} ${tag(1)}`,
    `pw ${sinceVerb} ${word(0)}`,
    `pv ${verbKind} ${sinceVerb} ${tag(0)}`,
    `pv+1 ${verbKind} ${sinceVerb} ${tag(0)} ${tag(1)}`,
    `pvk ${verbKind} ${sinceVerb} ${kinds(0)}`,
    `g ${governor} ${tag(0)}`,
    `n ${verbs} ${toVerb < 0} ${tag(0)}`,
    `nn ${verbs} ${nouns} ${toVerb} ${tag(0)}`,
    `o ${opener} ${verbs} ${tag(0)}`,
    `o+ ${opener} ${toVerb < 0} ${tag(0)}`,
    `at ${Math.min(before.length, 3)} ${tag(0)} ${end}`,
    `atw ${Math.min(before.length, 2)} ${word(0)} ${end}`,
  ];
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
