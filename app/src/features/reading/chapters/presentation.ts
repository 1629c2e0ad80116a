import type { ParagraphPresentation } from "@velmo/protocol";
import type { LinePrint } from "../../../study/lineWords";

type Sentence = { english: string; startChar: number; endChar: number };
/** A stretch of a typeset paragraph: a sentence, or what stands between two. */
export type Segment<S> = { text: string; sentence?: S; prints: LinePrint[] };

type Length = { value: number; unit: string };
type Style = Record<string, unknown>;
const isLength = (value: unknown): value is Length =>
  typeof value === "object" && value !== null && Number.isFinite((value as Length).value);
const inText = (value: unknown) =>
  isLength(value) && Math.abs(value.value) <= 100 && /^(?:em|%)$/.test(value.unit) && `${value.value}${value.unit}`;
const among = (allowed: RegExp) => (value: unknown) => typeof value === "string" && allowed.test(value) && value;

/** What a printer may ask for; everything else is passed over. */
const properties: Record<string, { as?: string; read: (value: unknown) => string | false }> = {
  ...Object.fromEntries(
    ["fontSize", "marginTop", "marginBottom", "marginLeft", "paddingLeft", "textIndent"].map((name) => [
      name,
      { read: inText },
    ]),
  ),
  lineHeight: {
    read: (value) =>
      isLength(value) && value.value >= 0 && value.value <= 10 && value.unit === "em" && `${value.value}em`,
  },
  bold: { as: "fontWeight", read: (value) => typeof value === "boolean" && (value ? "700" : "400") },
  italic: { as: "fontStyle", read: (value) => typeof value === "boolean" && (value ? "italic" : "normal") },
  alignment: { as: "textAlign", read: among(/^(?:left|right|center|justify)$/) },
  fontFamily: {
    read: (value) =>
      typeof value === "string" &&
      (value.startsWith("Helvetica") ? "Arial, sans-serif" : "Georgia, 'Times New Roman', serif"),
  },
};
export const printedStyle = (style: object): Record<string, string> =>
  Object.fromEntries(
    Object.entries(properties).flatMap(([name, { as = name, read }]) => {
      const value = read((style as Style)[name]);
      return value ? [[as, value]] : [];
    }),
  );

/** The paragraph as it is typeset, sentence by sentence; nothing when its parts contradict each other. */
export function layoutPresentation<S extends Sentence>(
  text: string,
  presentation: ParagraphPresentation | undefined,
  sentences: readonly S[],
): { style: Record<string, string>; segments: Segment<S>[] } | undefined {
  if (!presentation) return undefined;
  const { schemaVersion, kind, whiteSpace, displayText, runs, normalizedCodepointToDisplayUtf16: map } = presentation;
  const points = [...text];
  const isSound =
    schemaVersion === 1 &&
    /^(?:VERSE|PROSE)$/.test(kind) &&
    whiteSpace === "pre-wrap" &&
    runs.map((run) => run.text).join("") === displayText &&
    map.length === points.length + 1 &&
    map.every((at, place) => Number.isInteger(at) && at >= (map[place - 1] ?? 0) && at <= displayText.length);
  if (!isSound) return undefined;

  const prints: LinePrint[] = [];
  let start = 0;
  for (const run of runs) {
    const end = start + run.text.length;
    const style = printedStyle(run.style);
    if (end > start && Object.keys(style).length) prints.push({ start, end, style });
    start = end;
  }
  const segments: Segment<S>[] = [];
  let at = 0;
  const cut = (to: number, sentence?: S) => {
    const from = at;
    const inside = prints
      .filter((print) => print.start < to && print.end > from)
      .map((print) => ({ ...print, start: print.start - from, end: print.end - from }));
    if (to > from) segments.push({ text: displayText.slice(from, to), sentence, prints: inside });
    at = to;
  };
  for (const sentence of sentences) {
    const { startChar, endChar, english } = sentence;
    const isThere = points.slice(startChar, endChar).join("") === english && endChar < map.length;
    if (!isThere || map[startChar]! < at) return undefined;
    cut(map[startChar]!);
    cut(map[endChar]!, sentence);
  }
  cut(displayText.length);
  return { style: printedStyle(presentation.blockStyle), segments };
}
