/*
 * Prepares a scene's bilingual text for display. `buildPassageSentences` cuts both languages into
 * sentences, pairs them by position, and has `chineseHighlights` find for each pair the Chinese
 * words that answer to the highlighted English ones. `splitHighlights` then serves to cut a text
 * into plain and highlighted runs by such a list of terms.
 */
import type { HighlightPair, PhotoScene, PhotoSceneObject } from "@velmo/protocol";

export type TextRun = { text: string; highlight: boolean };

/** The text in pieces; of two terms that begin at the same place the longer one counts. */
export function splitHighlights(text: string, terms: readonly string[]): TextRun[] {
  // Longest first, because `find` below takes the first term that fits. Empty terms must go: one
  // would match at any place and move `at` by 0, so the loop would never end.
  const known = terms.filter(Boolean).toSorted((a, b) => b.length - a.length);
  const runs: TextRun[] = [];
  let plain = "";
  for (let at = 0; at < text.length;) {
    const term = known.find((one) => text.startsWith(one, at));
    if (!term) {
      plain += text[at++];
      continue;
    }
    if (plain) runs.push({ text: plain, highlight: false });
    plain = "";
    runs.push({ text: term, highlight: true });
    at += term.length;
  }
  // An empty text still gives one empty run, so the result has at least one element.
  if (plain || !runs.length) runs.push({ text: plain, highlight: false });
  return runs;
}

type Told = { en: string; zh: string; highlights: readonly string[]; highlightPairs: readonly HighlightPair[] };

/** What stands for the highlighted English words in the Chinese text. */
export function chineseHighlights({ en, zh, highlights, highlightPairs }: Told, objects: readonly PhotoSceneObject[]) {
  const found = highlights
    .filter((term) => term && en.includes(term))
    .flatMap((term) => {
      // Pairs given with the text come before the objects' translations, which are asked only when
      // no pair fits. Either way the Chinese must occur in `zh`, or there would be nothing to
      // highlight.
      const paired = highlightPairs.filter((pair) => pair.en === term && pair.zh.trim() && zh.includes(pair.zh));
      if (paired.length) return paired.map((pair) => pair.zh);
      const named = objects.filter(({ word }) => word.trim().toLowerCase() === term.toLowerCase());
      return named.map(({ trans }) => trans.trim()).filter((trans) => trans && zh.includes(trans));
    });
  return [...new Set(found)];
}

/** "Mr. Lee pays 3.5 dollars." is one sentence. */
const noEnd = /(?:\b(?:Mr|Mrs|Ms|Dr|St|Prof|etc|vs|e\.g|i\.e|No)|\b[A-Z])\.$/;

export function splitSentences(text: string, language: "en" | "zh") {
  if (language === "zh") return text.match(/[^。！？]+[。！？]?[”’」]?/g)?.map((one) => one.trim()) ?? [];
  const sentences: string[] = [];
  // A cut needs white space after the end mark, so "3.5" stays whole. "Mr. Lee" is cut at first,
  // and joined again below because the piece before it matches `noEnd`.
  for (const piece of text.trim().split(/(?<=[.!?]["”'’]?)\s+/)) {
    const last = sentences.at(-1);
    if (last && noEnd.test(last)) sentences[sentences.length - 1] = `${last} ${piece}`;
    else if (piece) sentences.push(piece);
  }
  return sentences;
}

/** Sentence by sentence in both languages; what is left of the Chinese stands with the last one. */
export function buildPassageSentences(passage: PhotoScene["passage"], objects: readonly PhotoSceneObject[]) {
  if (!passage) return [];
  const english = splitSentences(passage.en, "en");
  const chinese = splitSentences(passage.zh, "zh");
  return english.map((en, at) => {
    // Two English and three Chinese sentences give the second pair Chinese 2 and 3 together. Where
    // Chinese runs out, the pair gets an empty text.
    const zh = at === english.length - 1 ? chinese.slice(at).join("") : (chinese[at] ?? "");
    const sentence = { en, zh, highlights: passage.highlights, highlightPairs: passage.highlightPairs };
    return { ...sentence, zhHighlights: chineseHighlights(sentence, objects) };
  });
}
