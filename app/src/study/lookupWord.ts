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
export type WordInText = { lemma?: string; pos?: string; explained?: { lemma: string; meaningZh: string } };

const kindsOfTag: Record<string, RegExp> = {
  NOUN: /^n/,
  PROPN: /^n/,
  VERB: /^v|^aux/,
  AUX: /^aux|^v/,
  ADJ: /^adj/,
  ADV: /^adv/,
  ADP: /^prep/,
  PRON: /^pron/,
  DET: /^(det|art|pron)/,
  CCONJ: /^conj/,
  SCONJ: /^conj/,
  NUM: /^num/,
  INTJ: /^int/,
};

/** The dictionary's lines, that which fits the text first. "（leave）离开" is the line of another headword. */
export function meaningsInText(
  lines: readonly string[],
  { lemma = "", pos = "", explained }: WordInText = {},
): string[] {
  const told = explained?.meaningZh.split("；") ?? [];
  const fit = (line: string) => {
    const headword = /（([A-Za-z][^）]*)）/.exec(line)?.[1];
    const isMeant = told.some((meaning) => line.includes(meaning));
    return (isMeant ? 4 : 0) + (headword === lemma && lemma ? 2 : 0) + (kindsOfTag[pos]?.test(line) ? 1 : 0);
  };
  const best = lines.toSorted((a, b) => fit(b) - fit(a));
  return !explained || (best[0] && fit(best[0]) >= 4) ? best : [explained.meaningZh, ...best];
}
