/** Texts are valued from 200 to 900; a range may reach further. */
export type Range = { lowest: number; highest: number };
export const usualRange: Range = { lowest: 200, highest: 500 };
export type Mode = "EASY" | "FIT" | "CHALLENGE" | "ALL";

/** How far above her range a text may be and still be a challenge, not a wall. */
const challenge = 250;
/** Who begins at the bottom of the scale finds nothing below it: she gets the easiest that there are. */
const easiest = 2;

type Told = { story: string; value: number };

/**
 * What a reader of this range is offered, in its order. Of a story that is told twice she gets the text that lies nearer
 * to the middle of her range.
 */
export function offered<Text extends Told>(texts: readonly Text[], mode: Mode, { lowest, highest }: Range): Text[] {
  const suits = {
    ALL: () => true,
    FIT: ({ value }: Told) => value >= lowest && value <= highest,
    CHALLENGE: ({ value }: Told) => value > highest && value <= highest + challenge,
    EASY: ({ value }: Told) => value < lowest,
  };
  const suiting = texts.filter(suits[mode]);
  const chosen =
    mode === "EASY" && !suiting.length ? texts.toSorted((a, b) => a.value - b.value).slice(0, easiest) : suiting;
  const middle = (lowest + highest) / 2;
  const away = ({ value }: Told) => Math.abs(value - middle);
  const nearest = new Map<string, Text>();
  for (const text of chosen) {
    const other = nearest.get(text.story);
    if (!other || away(text) < away(other)) nearest.set(text.story, text);
  }
  return texts.filter((text) => nearest.get(text.story) === text);
}
