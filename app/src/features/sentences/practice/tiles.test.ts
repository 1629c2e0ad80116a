/*
 * Checks the word tiles of a sentence: how text and tokens become tiles, which orders pass as
 * right, and where a dragged tile lands. Tiles come shuffled, so the tests look them up by their
 * text instead of relying on their places.
 */
import { expect, test } from "vitest";
import type { SentenceQuestion } from "./question";
import { isInOrder, placeAt, placed, shuffledTiles } from "./tiles";

const question = (enContent: string, detail: SentenceQuestion["detail"] = []): SentenceQuestion => ({
  id: 1,
  enContent,
  meaning: "",
  detail,
});
/**
 * A leading "+" sets `merge` and is cut off: "+," becomes a comma that joins the token before it.
 */
const merged = (...texts: string[]) =>
  texts.map((text) => (text.startsWith("+") ? { text: text.slice(1), merge: true } : { text }));

test.each([
  [
    "quotation marks",
    question('"Well," she said.', merged('"', "+Well", "+,", '+"', "she", "said", "+.")),
    '"Well,"|she|said.',
  ],
  ["a hyphen", question("I got forty-two.", merged("I", "got", "forty", "+-", "+two", "+.")), "I|got|forty-two."],
  [
    "brackets",
    question("Ben (my cat) sleeps.", merged("Ben", "(", "+my", "cat", "+)", "sleeps", "+.")),
    "Ben|(my|cat)|sleeps.",
  ],
  [
    "tokens without their spaces",
    question("Don't stop", [{ text: "Do" }, { text: "n't" }, { text: "stop" }]),
    "Don't|stop",
  ],
  [
    "marks that nobody has joined to their words",
    question(
      "'Well-done (Ben) !' he said.",
      merged("'", "Well", "-", "done", "(", "Ben", ")", "!", "'", "he", "said", "."),
    ),
    "'Well-done|(Ben)!'|he|said.",
  ],
  ["two tokens for one word", question("I cannot go.", merged("I", "can", "not", "go", ".")), "I|cannot|go."],
  ["no tokens", question("<b>Good</b> morning!"), "Good|morning!"],
])("a sentence with %s can be put in order", (_, sentence, words) => {
  const tiles = shuffledTiles(sentence);
  // A text that is no tile gives undefined here, and `isInOrder` then fails on it, so this also
  // checks how the words were cut.
  const answer = words.split("|").map((text) => tiles.find((tile) => tile.text === text)!);
  expect(isInOrder(answer, sentence)).toBe(true);
  expect(isInOrder(answer.toReversed(), sentence)).toBe(false);
  // An answer that lacks a word is never in order, since the lengths are compared first.
  expect(isInOrder(answer.slice(1), sentence)).toBe(false);
});

test("tiles that look alike may change places", () => {
  const sentence = question("the more the better");
  const [one, other] = shuffledTiles(sentence).filter(({ text }) => text === "the");
  // This shuffles anew on each call; that does no harm, because `isInOrder` reads only the text of
  // a tile.
  const rest = (text: string) => shuffledTiles(sentence).find((tile) => tile.text === text)!;
  for (const [first, second] of [
    [one, other],
    [other, one],
  ])
    expect(isInOrder([first!, rest("more"), second!, rest("better")], sentence)).toBe(true);
});

test("a tile goes where it is let go, in whichever line", () => {
  const box = (left: number, top: number) => ({ left, right: left + 50, top, bottom: top + 40 });
  const boxes = [box(0, 0), box(60, 0), box(0, 60)];
  // The points are left of the first box's middle (10 < 25), left of the second's (70 < 85),
  // behind both in the first line, so before the box below, and right of the last box's middle (40
  // > 25), so at the end.
  expect([placeAt(boxes, 10, 20), placeAt(boxes, 70, 20), placeAt(boxes, 200, 20), placeAt(boxes, 40, 80)]).toEqual([
    0, 1, 2, 3,
  ]);
  // The names follow the shuffled order, not the letters on the tiles.
  const [a, b, c] = shuffledTiles(question("a b c"), () => 0) as [never, never, never];
  // The place is counted without the moved tile: among b and c, place 1 lies between them.
  expect(placed([a, b, c], a, 1)).toEqual([b, a, c]);
});
