import { expect, test } from "vitest";
import { layoutPresentation, printedStyle } from "./presentation";

const text = "The 🌙 is up. I am not.";
const sentences = [
  { english: "The 🌙 is up.", startChar: 0, endChar: 12 },
  { english: "I am not.", startChar: 13, endChar: 22 },
];
const displayText = "The 🌙\n  is up.\nI am not.";
/** The moon is one letter and takes two places; the line after it is set in by two blanks. */
const map = [0, 1, 2, 3, 4, 6, 9, 10, 11, 12, 13, 14, 15, 16, 17, 18, 19, 20, 21, 22, 23, 24, 25];
const verse = {
  schemaVersion: 1,
  kind: "VERSE",
  whiteSpace: "pre-wrap",
  displayText,
  blockStyle: {},
  runs: [
    { text: "The 🌙\n  is up.\nI am ", style: {} },
    { text: "not.", style: { bold: true, italic: true } },
  ],
  normalizedCodepointToDisplayUtf16: map,
};

test("verse keeps its lines, and each sentence its words", () => {
  const { segments } = layoutPresentation(text, verse, sentences)!;
  expect(segments.map((one) => [one.text, one.sentence?.english])).toEqual([
    ["The 🌙\n  is up.", "The 🌙 is up."],
    ["\n", undefined],
    ["I am not.", "I am not."],
  ]);
  expect(segments[2]!.prints).toEqual([{ start: 5, end: 9, style: { fontWeight: "700", fontStyle: "italic" } }]);
});

test.each([
  ["a place is missing", { normalizedCodepointToDisplayUtf16: map.slice(1) }],
  ["places run backwards", { normalizedCodepointToDisplayUtf16: map.with(3, 9) }],
  ["the runs say something else", { runs: [{ text: "The 🌙", style: {} }] }],
  ["nobody knows its kind", { kind: "TABLE" }],
])("a paragraph isn't shown torn when %s", (_, wrong) => {
  expect(layoutPresentation(text, { ...verse, ...wrong }, sentences)).toBeUndefined();
});
test("a sentence that stands elsewhere tears it as well", () => {
  const moved = [sentences[0]!, { ...sentences[1]!, startChar: 12, endChar: 21 }];
  expect(layoutPresentation(text, verse, moved)).toBeUndefined();
});

test("a printer's wishes are followed as far as they are sound", () => {
  const wishes = {
    textIndent: { value: -1.5, unit: "em" },
    marginTop: { value: 2, unit: "px" },
    fontSize: { value: 150, unit: "em" },
    lineHeight: { value: 1.6, unit: "%" },
    bold: "true",
    italic: true,
    alignment: "center",
    color: "red",
    fontFamily: "Helvetica Neue",
  };
  expect(printedStyle(wishes)).toEqual({
    textIndent: "-1.5em",
    fontStyle: "italic",
    textAlign: "center",
    fontFamily: "Arial, sans-serif",
  });
});
