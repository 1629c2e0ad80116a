import { parseJsonList } from "../core/json";
import { isRecord } from "./readWord";

/** A tapped token as the dictionary has it: no markup, plain apostrophes and hyphens, nothing around the word. */
export function normalizeLookupWord(token: unknown): string {
  return String(token ?? "")
    .replace(/<\/?[^>]+(>|$)/g, "")
    .replace(/[‘’‛ʼ]/g, "'")
    .replace(/[‐‑‒–—−]/g, "-")
    .replace(/^[^A-Za-z0-9]+|[^A-Za-z0-9]+$/g, "")
    .toLowerCase();
}

/** What to look up, in this order: "tom's", then "tom". */
export function lookupForms(token: unknown): string[] {
  const word = normalizeLookupWord(token);
  const stem = word.endsWith("'s") ? word.slice(0, -2) : "";
  return [word, /[a-z]/.test(stem) ? stem : ""].filter(Boolean);
}

/** "n. 雷；雷声": a line for each part of speech. */
export const parseBriefMeanings = (trans: unknown): string[] =>
  parseJsonList(trans).flatMap((entry) => {
    if (!isRecord(entry)) return [];
    const meaning = Array.isArray(entry.meaning)
      ? entry.meaning.join(" ")
      : typeof entry.meaning === "string"
        ? entry.meaning
        : "";
    return [`${typeof entry.pos === "string" ? entry.pos : ""} ${meaning}`.trim()];
  });

/** What a text knows of a word that stands in it: what its analysis says, and what its author explains there. */
export type WordInText = {
  lemma?: string;
  pos?: string;
  dep?: string;
  explained?: { lemma: string; meaningZh: string };
};

/** What a dictionary calls a tag, the likeliest first. */
const kindsOfTag: Record<string, string[]> = {
  NOUN: ["n."],
  PROPN: ["n."],
  VERB: ["v.", "aux."],
  AUX: ["aux.", "v."],
  ADJ: ["adj."],
  ADV: ["adv."],
  ADP: ["prep."],
  PRON: ["pron."],
  DET: ["det.", "art.", "pron."],
  CCONJ: ["conj."],
  SCONJ: ["conj."],
  NUM: ["num."],
  INTJ: ["int."],
};

/** The dictionary's lines, that which fits the text first. "（leave）离开" is the line of another headword. */
export function meaningsInText(
  lines: readonly string[],
  { lemma = "", pos = "", dep = "", explained }: WordInText = {},
): string[] {
  const told = explained?.meaningZh.split("；") ?? [];
  // "Is" helps in "is sleeping" and stands for itself in "is here".
  const kinds = kindsOfTag[pos === "AUX" && !dep.startsWith("aux") ? "VERB" : pos] ?? [];
  const ofKind = (line: string) => {
    const place = kinds.findIndex((kind) => line.startsWith(kind));
    return place < 0 ? 0 : place ? 0.5 : 3;
  };
  const fit = (line: string) => {
    const headword = /（([A-Za-z][^）]*)）/.exec(line)?.[1];
    const isMeant = told.some((meaning) => line.includes(meaning));
    return (isMeant ? 8 : 0) + (headword === lemma && lemma ? 2 : 0) + ofKind(line);
  };
  const best = lines.toSorted((a, b) => fit(b) - fit(a));
  if (!explained) return best;
  const [first, ...others] = best;
  return first && fit(first) >= 8 ? [beginningWith(told, first), ...others] : [explained.meaningZh, ...best];
}

/** "n. 时间；次；时代" as "n. 次；时间；时代" where it means 次. */
function beginningWith(told: string[], line: string) {
  const [, kind = "", meanings = line] = /^(\S+ (?:（[A-Za-z]+）)?)(.*)$/.exec(line) ?? [];
  const senses = meanings.split("；");
  return kind + senses.toSorted((a, b) => Number(told.includes(b)) - Number(told.includes(a))).join("；");
}
