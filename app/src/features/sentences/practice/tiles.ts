import { shuffleWith } from "@velmo/rules";
import { lookedUp, wordsOf, type SentenceQuestion } from "./question";

export type Tile = {
  /** Its place after shuffling. */
  optionId: number;
  text: string;
  /** What a long press looks up. */
  word: string;
};

/** The sentence's words, shuffled. Chance may have left them in order; of two, the order must stay open. */
export function shuffledTiles(question: SentenceQuestion, random?: () => number): Tile[] {
  const tiles = shuffleWith(wordsOf(question), random).map((printed) => ({
    text: printed.text,
    word: lookedUp(printed),
  }));
  if (tiles.length > 2 && isInOrder(tiles, question)) tiles.push(...tiles.splice(0, 1));
  return tiles.map((tile, optionId) => ({ optionId, ...tile }));
}

/** Tiles that look alike may change places. */
export function isInOrder(answer: readonly Pick<Tile, "text">[], question: SentenceQuestion) {
  const words = wordsOf(question);
  return (
    answer.length === words.length &&
    answer.every(({ text }, place) => text.toLowerCase() === words[place]!.text.toLowerCase())
  );
}

/** Puts a tile before the one at `place`, counted without it. */
export function placed(answer: readonly Tile[], tile: Tile, place: number): Tile[] {
  const others = answer.filter((one) => one !== tile);
  return [...others.slice(0, place), tile, ...others.slice(place)];
}

type Box = Pick<DOMRect, "left" | "right" | "top" | "bottom">;
/** Where a tile that is held at this point would stand: before the first one that lies below it or to its right. */
export function placeAt(boxes: readonly Box[], x: number, y: number) {
  const next = boxes.findIndex(({ left, right, top, bottom }) => top > y || (bottom >= y && x < (left + right) / 2));
  return next < 0 ? boxes.length : next;
}
