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
