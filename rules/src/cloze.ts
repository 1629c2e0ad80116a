import { printedWords } from "./printedWords.ts";

/** The gap that the server prepares for a practice sentence; the app trusts it only when it is sound. */
export type ClozeSpec = {
  version: number;
  status: "ready" | "unavailable";
  /** The sentence the record was made for, letter by letter. */
  text: string;
  /** UTF-16 offsets into `text`, `end` exclusive. */
  spans: ClozeSpan[];
  answer: string;
  headword: string;
};
export type ClozeSpan = { start: number; end: number; answer: string };
export type ClozeToken = { text: string; lemma?: string; merge?: boolean };
export type ClozeTargets<T extends ClozeToken = ClozeToken> = { detail: T[] | ClozeToken[]; targetIndexes: number[] };

type ClozeOptions = { cloze?: unknown; headword?: string; exchange?: unknown };

const enclitics: [heads: string, suffixes: string[]][] = [
  ["i", ["'m", "'ve", "'ll", "'d"]],
  ["you we they", ["'re", "'ve", "'ll", "'d"]],
  ["he she it that", ["'s", "'ll", "'d"]],
  ["let here when why", ["'s"]],
  ["there what who", ["'s", "'re", "'ll", "'d", "'ve"]],
  ["where", ["'s", "'re", "'d", "'ve"]],
  ["how", ["'s", "'d"]],
  ["do does did is are was were have has had could should would must need dare ought", ["n't"]],
  ["can", ["'t"]],
];
/** Words that may carry a shortened word behind them, so that "does" is a whole word in "doesn't". */
const CONTRACTION_SUFFIXES = new Map(
  enclitics.flatMap(([heads, suffixes]) => heads.split(" ").map((head) => [head, suffixes] as const)),
);

/** Every character stays one character, so an offset into the result is an offset into the sentence. */
export function normalizeClozeText(text: unknown) {
  return String(text ?? "")
    .replace(/[\u2010-\u2013\u2212]/g, "-")
    .replace(/[‘’]/g, "'")
    .replace(/[^]/g, (character) => (character.toLowerCase().length === 1 ? character.toLowerCase() : character));
}

/**
 * Which words of a sentence form the gap: the practised word, in whatever form the sentence uses it.
 * No target means that the question can't be practised; a doubtful gap is worse than none.
 */
export function findClozeTargets<T extends ClozeToken>(
  detail: T[] | unknown,
  sentence: string,
  word: string,
  options: ClozeOptions = {},
): ClozeTargets<T> {
  const given = Array.isArray(detail) ? (detail as T[]) : [];
  const spec = options.cloze && typeof options.cloze === "object" ? (options.cloze as Partial<ClozeSpec>) : null;
  const term = normalizeClozeText([word, options.headword, spec?.headword, spec?.answer].find((text) => text)).trim();
  if (!/[a-z]/.test(term)) return { detail: given, targetIndexes: [] };

  const spans =
    spec && !isOnlyContracted(spec, sentence, term)
      ? trustedSpans(spec, sentence)
      : searchSpans(given, sentence, term, word, options);
  return spans ? cutAt(spans, sentence, options.headword || word) : { detail: given, targetIndexes: [] };
}

/** The record that the server stores for a sentence, found by the same search as the app's. */
export function clozeSpecOf(
  detail: ClozeToken[],
  sentence: string,
  form: string,
  headword: string,
  exchange: string[],
): ClozeSpec {
  const spans =
    searchSpans(detail, sentence, normalizeClozeText(form || headword).trim(), form, { headword, exchange }) ?? [];
  const same = new Set(spans.map((span) => normalizeClozeText(span.answer))).size === 1;
  return {
    version: 1,
    status: same ? "ready" : "unavailable",
    text: sentence,
    spans: same ? spans : [],
    answer: same ? spans[0]!.answer : "",
    headword,
  };
}

/** Older records call a verb before "n't" unavailable, though it fills a gap well. */
function isOnlyContracted(spec: Partial<ClozeSpec>, sentence: string, term: string) {
  if (spec.version !== 1 || spec.status !== "unavailable" || spec.text !== sentence) return false;
  const text = normalizeClozeText(sentence);
  const spans = occurrences(sentence, term);
  return spans.length > 0 && spans.every((span) => isContractionHead(text, span.start, span.end));
}

function trustedSpans(spec: Partial<ClozeSpec>, sentence: string) {
  if (spec.version !== 1 || spec.status !== "ready" || spec.text !== sentence) return null;
  if (!Array.isArray(spec.spans) || spec.spans.length === 0) return null;
  const text = normalizeClozeText(sentence);
  const answer = normalizeClozeText(spec.answer);
  let free = 0;
  for (const span of spec.spans) {
    const sound =
      Number.isInteger(span?.start) &&
      Number.isInteger(span.end) &&
      span.start >= free &&
      span.end > span.start &&
      span.end <= sentence.length &&
      span.answer === sentence.slice(span.start, span.end) &&
      /[a-z]/i.test(span.answer) &&
      normalizeClozeText(span.answer) === answer &&
      isWholeWordSpan(text, span.start, span.end);
    if (!sound) return null;
    free = span.end;
  }
  return spec.spans;
}

/** Null when the sentence holds two different forms of the word: nobody could know which is meant. */
function searchSpans(
  detail: ClozeToken[],
  sentence: string,
  term: string,
  word: string,
  { headword, exchange }: ClozeOptions,
) {
  const direct = occurrences(sentence, term);
  if (direct.length) return direct;
  const base = normalizeClozeText(headword || word).trim();
  const ofHeadword = occurrences(sentence, base);
  if (ofHeadword.length) return ofHeadword;

  const forms = [
    ...detail.filter((token) => token?.lemma && normalizeClozeText(token.lemma) === base).map((token) => token.text),
    ...formsIn(exchange),
  ];
  const found = new Map(
    forms.flatMap((form) => occurrences(sentence, form)).map((span) => [`${span.start}-${span.end}`, span]),
  );
  const spans = [...found.values()].sort((a, b) => a.start - b.start);
  return new Set(spans.map((span) => normalizeClozeText(span.answer))).size > 1 ? null : spans;
}

/** "过去式:went" gives "went"; the colon can be a Chinese one. */
function formsIn(exchange: unknown): string[] {
  let list = exchange;
  if (typeof exchange === "string") {
    try {
      list = JSON.parse(exchange);
    } catch {
      return [];
    }
  }
  if (!Array.isArray(list)) return [];
  return list.flatMap((entry) => {
    const [, ...form] = typeof entry === "string" ? entry.split(/[:：]/) : [];
    return form.length ? [form.join(":").trim()] : [];
  });
}

function occurrences(sentence: string, term: string): ClozeSpan[] {
  const wanted = normalizeClozeText(term).trim();
  if (!/[a-z]/.test(wanted)) return [];
  const text = normalizeClozeText(sentence);
  const pattern = wanted
    .split(/\s+/)
    .map((part) => part.replace(/[.*+?^${}()|[\]\\]/g, "\\$&"))
    .join("\\s+");
  return [...text.matchAll(new RegExp(pattern, "g"))]
    .map(({ index, 0: match }) => ({
      start: index,
      end: index + match.length,
      answer: sentence.slice(index, index + match.length),
    }))
    .filter((span) => isWholeWordSpan(text, span.start, span.end));
}

const isWordCharacter = (character: string | undefined) => !!character && /[a-z0-9'-]/.test(character);

function isWholeWordSpan(text: string, start: number, end: number) {
  return !isWordCharacter(text[start - 1]) && (!isWordCharacter(text[end]) || isContractionHead(text, start, end));
}

function isContractionHead(text: string, start: number, end: number) {
  const suffixes = CONTRACTION_SUFFIXES.get(text.slice(start, end)) ?? [];
  return suffixes.some((suffix) => text.startsWith(suffix, end) && !isWordCharacter(text[end + suffix.length]));
}

function cutAt(spans: ClozeSpan[], sentence: string, lemma: string) {
  const detail: ClozeToken[] = [];
  const targetIndexes: number[] = [];
  const add = (start: number, end: number, lemma?: string) => {
    const text = sentence.slice(start, end);
    detail.push({ text, lemma: lemma ?? text, merge: start > 0 && /\S/.test(sentence[start - 1]!) });
  };
  const words = printedWords(sentence);
  let at = 0;
  const plain = (to: number) => {
    for (const { start, end } of words) if (start < to && end > at) add(Math.max(start, at), Math.min(end, to));
  };
  for (const span of spans) {
    plain(span.start);
    targetIndexes.push(detail.length);
    add(span.start, span.end, lemma);
    at = span.end;
  }
  plain(sentence.length);
  return { detail, targetIndexes };
}
