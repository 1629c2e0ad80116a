import type { Line, SentenceRecord } from "@velmo/protocol";
import { printedWords } from "@velmo/rules";
import { hasTyped } from "../../core/displayScript";
import type { LineToken } from "../../study/lineWords";
import { plainText } from "../../study/markup";

/** A book's sentence as a line; its text may carry markup. */
export const lineOf = ({
  enContent,
  detail,
}: Pick<SentenceRecord, "enContent"> & { detail?: readonly LineToken[] }): {
  english: string;
  tokens?: readonly LineToken[];
} => ({
  english: plainText(enContent),
  tokens: detail,
});

export const hasLetter = (text: string) => /[a-z]/i.test(text);

/** Several words to look up together: "take … off" when others stand between them. */
export function wordQuery({ english }: Pick<Line, "english">, picked: ReadonlySet<number>) {
  const words = printedWords(english);
  let query = "";
  let last = -1;
  for (const place of [...picked].sort((a, b) => a - b)) {
    const isApart = words.slice(last + 1, place).some(({ word }) => hasLetter(word));
    query += (query && (isApart ? " ... " : " ")) + words[place]!.word;
    last = place;
  }
  return query;
}

const marker = /^(?:(?:page|p|页码)\s*[:：#-]?\s*\d+\s*页?|第\s*\d+\s*页)$/i;

/** On which page of the textbook a sentence stands, as its label says it. */
export function pageMarkerLabel({ title = "", page }: Pick<SentenceRecord, "title" | "page">) {
  if (marker.test(title.trim())) return title.trim();
  return page ? `Page ${page}` : "";
}

/** The pages of a list, each where it begins. "Page 3" and "page3" are one. */
export function pageTabs(sentences: readonly Pick<SentenceRecord, "title" | "page">[]) {
  const tabs = new Map<string, { label: string; place: number }>();
  for (const [place, sentence] of sentences.entries()) {
    const label = pageMarkerLabel(sentence);
    const key = label.toLowerCase().replace(/\s/g, "");
    if (key && !tabs.has(key)) tabs.set(key, { label, place });
  }
  return [...tabs.values()];
}

const searchable = (text: string) => plainText(text).replace(/\s+/g, " ").trim();

/** Sentences that have the text in their English or Chinese, with their places. */
export function searchBookSentences<Sentence extends Pick<SentenceRecord, "enContent" | "meaning">>(
  sentences: readonly Sentence[],
  query: string,
) {
  const wanted = searchable(query);
  if (!wanted) return [];
  return sentences
    .map((sentence, place) => ({ sentence, place }))
    .filter(({ sentence }) => hasTyped(searchable(`${sentence.enContent} ${sentence.meaning}`), wanted));
}

/** What a score advises to mark the sentence as. */
export const adviceFor = (overall: number) =>
  `根据得分 建议标为【${overall >= 95 ? "很熟" : overall >= 80 ? "较熟" : overall >= 50 ? "半熟" : "不熟"}】`;
