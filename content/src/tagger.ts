import type { Token } from "./types.ts";

/** Weights of an averaged perceptron: feature, then grammar relation. */
export type TaggerModel = Record<string, Record<string, number>>;

/** Relations under one Chinese caption, so that taking one for the other is no mistake to a reader. */
const captions = [
  "root oprd",
  "nsubj nsubjpass csubj",
  "pobj dative",
  "ccomp advcl",
  "xcomp acomp pcomp",
  "amod acl advmod nummod npadvmod quantmod",
  "aux auxpass",
  "punct predet",
];
const captionOf = new Map(captions.flatMap((group) => group.split(" ").map((relation) => [relation, group] as const)));
const caption = (relation: string) => captionOf.get(relation) ?? relation;

/** How far ahead the best caption must lie before it is shown: none is allowed, a wrong one is not. */
const sure = 25;
const rounds = 5;

type Word = Pick<Token, "text" | "pos" | "lemma">;

export function trainTagger(sentences: (Word & { dep: string })[][]): TaggerModel {
  const relations = [...new Set(sentences.flatMap((sentence) => sentence.map(({ dep }) => dep)))];
  const size = relations.length;
  /** For each feature, by its number, the weights, their sums over all steps and the step of the last change. */
  const rows: Float64Array[] = [];
  const numbers = new Map<string, number>();
  const numberOf = (feature: string) => {
    const number = numbers.get(feature) ?? numbers.size;
    numbers.set(feature, number);
    return number;
  };
  let step = 0;
  const change = (row: Float64Array, relation: number, by: number) => {
    row[size + relation]! += (step - row[2 * size + relation]!) * row[relation]!;
    row[2 * size + relation] = step;
    row[relation]! += by;
  };
  const fixed = new Map(sentences.flatMap((sentence) => sentence.map((word, at) => [word, wordFeatures(sentence, at).map(numberOf)])));
  const found = new Float64Array(size);
  for (let round = 0; round < rounds; round++)
    for (const sentence of shuffled(sentences, round)) {
      const before: string[] = [];
      sentence.forEach((word, at) => {
        step++;
        const features = [...fixed.get(word)!, ...historyFeatures(sentence, at, before).map(numberOf)];
        found.fill(0);
        for (const feature of features) {
          const row = rows[feature];
          if (row) for (let relation = 0; relation < size; relation++) found[relation]! += row[relation]!;
        }
        let guess = 0;
        for (let relation = 1; relation < size; relation++) if (found[relation]! > found[guess]!) guess = relation;
        before.push(relations[guess]!);
        const right = relations.indexOf(word.dep);
        if (guess === right) return;
        for (const feature of features) {
          const row = (rows[feature] ??= new Float64Array(3 * size));
          change(row, right, 1);
          change(row, guess, -1);
        }
      });
    }

  const model: TaggerModel = {};
  for (const [feature, number] of numbers)
    relations.forEach((relation, index) => {
      const row = rows[number];
      if (!row) return;
      change(row, index, 0);
      const average = Math.round((10 * row[size + index]!) / step) / 10;
      if (Math.abs(average) >= 0.3) (model[feature] ??= {})[relation] = average;
    });
  return model;
}

/** The relation of each word, "" where another caption comes too close. */
export function relationsOf(model: TaggerModel, sentence: Word[], least = sure): string[] {
  const before: string[] = [];
  return sentence.map((word, at) => {
    if (word.pos === "PUNCT") {
      before.push("punct");
      return "punct";
    }
    const found = scores(model, [...wordFeatures(sentence, at), ...historyFeatures(sentence, at, before)]);
    const ranked = Object.keys(found).sort((a, b) => found[b]! - found[a]!);
    const first = ranked[0] ?? "dep";
    before.push(first);
    const rival = ranked.find((relation) => caption(relation) !== caption(first));
    return (found[first] ?? 0) - (rival ? found[rival]! : 0) >= least ? first : "";
  });
}

function scores(model: TaggerModel, features: string[]) {
  const found: Record<string, number> = {};
  for (const feature of features) for (const [relation, weight] of Object.entries(model[feature] ?? {})) found[relation] = (found[relation] ?? 0) + weight;
  return found;
}

/** What the words around a word tell; the same in every round. */
function wordFeatures(sentence: Word[], at: number) {
  const word = (offset: number) => sentence[at + offset]?.text.toLowerCase() ?? "-";
  const tag = (offset: number) => sentence[at + offset]?.pos ?? "-";
  const next = sentence.slice(at + 1).find(({ pos }) => !["DET", "ADJ", "ADV", "PRON", "NUM"].includes(pos));
  // "is a dog" and "has a dog"
  const lastVerb = sentence.slice(0, at).findLast(isVerb)?.lemma ?? "-";
  return [
    `v ${lastVerb} ${tag(0)}`,
    `w ${word(0)}`,
    `l ${sentence[at]!.lemma}`,
    `s ${word(0).slice(-3)} ${tag(0)}`,
    `t ${tag(0)}`,
    `t-1 ${tag(-1)} ${tag(0)}`,
    `t+1 ${tag(0)} ${tag(1)}`,
    `t±1 ${tag(-1)} ${tag(0)} ${tag(1)}`,
    `t++ ${tag(0)} ${tag(1)} ${tag(2)}`,
    `t-- ${tag(-2)} ${tag(-1)} ${tag(0)}`,
    `w-1 ${word(-1)} ${tag(0)}`,
    `w-1w ${word(-1)} ${word(0)}`,
    `w+1 ${word(1)} ${tag(0)}`,
    `w+1w ${word(0)} ${word(1)}`,
    `w-2 ${word(-2)} ${tag(0)}`,
    `w+2 ${word(2)} ${tag(0)}`,
    `next ${next?.pos} ${tag(0)}`,
    `nextw ${next?.text.toLowerCase()} ${word(0)}`,
    `at ${Math.min(at, 3)} ${tag(0)} ${sentence.at(-1)!.text}`,
  ];
}

/** What the relations given so far tell: where the verb stands, and whether this clause has its subject and its root. */
function historyFeatures(sentence: Word[], at: number, before: string[]) {
  const [tag, next, text] = [sentence[at]!.pos, sentence[at + 1]?.pos ?? "-", sentence[at]!.text.toLowerCase()];
  const [one, two] = [before.at(-1) ?? "-", before.at(-2) ?? "-"];
  const clause = before.slice(before.lastIndexOf("punct") + 1);
  const seen = ["nsubj", "root", "dobj", "prep", "mark", "advcl"].filter((relation) => clause.includes(relation)).join("+");
  const verb = sentence.slice(at + 1).some(isVerb) ? "v" : "-";
  const lastVerb = sentence.slice(0, at).findLast(isVerb)?.lemma ?? "-";
  const openPrep = clause.lastIndexOf("prep") > Math.max(clause.lastIndexOf("pobj"), clause.lastIndexOf("root"));
  const [hasRoot, hasCc] = [before.includes("root"), clause.includes("cc")];
  return [
    `v1 ${lastVerb} ${one} ${tag} ${next}`,
    `r ${hasRoot} ${hasCc} ${tag}`,
    `r1 ${hasRoot} ${hasCc} ${one} ${two} ${tag}`,
    `d ${one} ${tag}`,
    `dd ${two} ${one} ${tag}`,
    `dw ${one} ${text}`,
    `dt ${one} ${tag} ${next}`,
    `seen ${seen} ${tag}`,
    `seen1 ${seen} ${one} ${tag}`,
    `seenv ${seen} ${verb} ${tag} ${next}`,
    `p ${openPrep} ${tag} ${next}`,
    `p1 ${openPrep} ${one} ${tag} ${verb}`,
  ];
}

const isVerb = ({ pos }: Word) => pos === "VERB" || pos === "AUX";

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
