import type { Sense } from "./types.ts";

type Line = { pos: string; meanings: string[] };
type Asked = { mean: Line[]; english: { pos: string; meaning: string }[]; synonyms: string[]; antonyms: string[] };

/** What means nearly the same and the opposite, under the kind of word that shares it: "light" is near "lamp" as a noun only. */
export function sensesOf(
  { mean, english, synonyms, antonyms }: Asked,
  linesOf: (word: string) => Line[] | undefined,
): Sense[] {
  const senses = [...new Set(mean.map(({ pos }) => pos))].map((pos): Sense => ({
    pos,
    definition: english.find((one) => one.pos === pos)?.meaning ?? "",
    meaning: meaningAs(pos, mean),
    near: [],
    opposite: [],
  }));
  const place = (words: string[], side: "near" | "opposite") => {
    for (const word of words) {
      const lines = linesOf(word) ?? [];
      // Its first kind of word is what it mostly is: "wrong" isn't the noun that "right" can be.
      const sense = lines.flatMap((line) => senses.find(({ pos }) => pos === line.pos) ?? [])[0] ?? senses[0]!;
      sense[side].push([word, meaningAs(sense.pos, lines) || (lines[0]?.meanings[0] ?? "")]);
    }
  };
  place(synonyms, "near");
  place(antonyms, "opposite");
  return senses.filter(({ near, opposite }) => near.length + opposite.length);
}

const meaningAs = (pos: string, lines: Line[]) =>
  lines
    .filter((line) => line.pos === pos)
    .flatMap(({ meanings }) => meanings)
    .slice(0, 2)
    .join("；");
