/*
 * Tries cardTest on cards 7, 8 and 9. A single chosen card stands twice in cardIds, in front and
 * again at its usual place.
 */
import { expect, test } from "vitest";
import { cardTest } from "./cardTest";

const cards = [7, 8, 9].map((id) => ({ id }));
test.each([
  ["none is chosen: all of them", [], false, "7,8,9", 0],
  ["one is chosen: it comes first", [8], false, "8,7,8,9", 8],
  ["several are chosen: only those", [7, 9], false, "7,9", 0],
  ["in a category of her own: all, from the first chosen one", [8, 9], true, "7,8,9", 8],
])("%s", (_, chosen, isFiltered, cardIds, cardId) =>
  expect(cardTest(cards, new Set(chosen), isFiltered)).toEqual({ cardIds, cardId }),
);
