/*
 * Tests the solitaire on tables laid by hand, where single taps are checked, and on dealt ones,
 * which a simple player plays to the end. The taps change one game object in place: a first tap
 * selects cards and a second says where they go, so the order of calls matters.
 */
import type { CardCategory } from "@velmo/protocol";
import { expect, test } from "vitest";
import {
  canDraw,
  dealSolitaire,
  drawCard,
  isMovableRun,
  selectedCount,
  tapCard,
  tapEmptyColumn,
  tapFoundation,
  undoLast,
  type SolitaireCard,
  type SolitaireGame,
} from "./solitaire";

const categoriesOf = (...sizes: number[]): CardCategory[] =>
  sizes.map((size, at) => ({
    icon: "",
    name: `c${at}`,
    words: Array.from({ length: size }, (_, word) => ({ title: `${at}-${word}`, trans: "", image: "" })),
  }));
/** A table laid by hand: "A" is turned up, "a" down; one text for each column, its front card last. */
function table(...columns: string[]): SolitaireGame {
  // The deal supplies every other field of a game; only its columns are replaced.
  const game = dealSolitaire(categoriesOf(9, 9));
  let id = 0;
  // Capitals sort before "a", so they are face up. "aB" is a hidden card of category 0 under an
  // open one of category 1.
  game.tableau = columns.map((column) =>
    [...column].map(
      (letter) =>
        ({ id: ++id, categoryIdx: letter.toLowerCase() === "a" ? 0 : 1, isFaceUp: letter < "a" }) as SolitaireCard,
    ),
  );
  return game;
}

test("five cards fill two columns, and there is nothing to draw", () => {
  const game = dealSolitaire(categoriesOf(3, 2));
  expect(game.tableau.map((column) => column.map(({ isFaceUp }) => isFaceUp))).toEqual([
    [false, false, true],
    [false, true],
    [],
    [],
  ]);
  expect(canDraw(game)).toBe(false);
});

// A run is open and of one category from its first card to the front: "AB" fails from 0, but its B
// alone may move.
test.each([
  ["AA", 0, true],
  ["AB", 0, false],
  ["AB", 1, true],
  ["aA", 0, false],
])("%s can be moved from place %i on: %s", (column, from, can) =>
  expect(isMovableRun(table(column).tableau[0]!, from)).toBe(can),
);

test("what lies under a moved card is turned up, and cards collected together count more", () => {
  const game = table("aBA", "bA", "", "");
  tapCard(game, { column: 0, at: 2 });
  expect(tapCard(game, { column: 1, at: 1 })).toEqual({ type: "stacked", count: 1 });
  expect(game.tableau[0]!.at(-1)!.isFaceUp).toBe(true);
  tapCard(game, { column: 1, at: 1 });
  // Column 1 is now "bAA", so a tap at place 1 takes both open cards.
  expect(selectedCount(game)).toBe(2);
  expect(tapFoundation(game, 0)).toEqual({ type: "collected", count: 2 });
  expect(game.score).toBe(4);
  tapCard(game, { column: 0, at: 1 });
  expect(tapEmptyColumn(game, 2).type).toBe("stacked");
});

test("a wrong place costs as many points as cards, and one step can be taken back", () => {
  const game = table("AAA", "B", "", "");
  game.score = 2;
  tapCard(game, { column: 0, at: 0 });
  expect(tapFoundation(game, 1)).toEqual({ type: "wrong", count: 3 });
  // Three cards would cost three points, but the score stops at 0.
  expect(game.score).toBe(0);
  // The entries are evaluated in order: the undo brings back the 2 points, and a second one finds
  // nothing to undo.
  expect([undoLast(game), game.score, undoLast(game)]).toEqual([true, 2, false]);
  tapCard(game, { column: 0, at: 2 });
  expect(tapCard(game, { column: 1, at: 0 })).toEqual({ type: "wrong", count: 1 });
});

test("the stock comes round again in the same order", () => {
  const game = dealSolitaire(categoriesOf(10, 8));
  const round = () => Array.from({ length: 4 }, () => (drawCard(game), game.waste.at(-1)!.id));
  const first = round();
  // Four draws have used up the stock; the fifth turns up no card but empties the waste, and the
  // round begins again.
  drawCard(game);
  expect(game.waste).toEqual([]);
  expect(round()).toEqual(first);
});

/** Collects whatever lies open, stacks what can be stacked first, and draws when nothing does. */
function play(game: SolitaireGame) {
  // The limit ends a game that is stuck, which then counts as not won.
  for (let step = 0; step < 1000 && !game.won; step++) {
    for (const [column, cards] of game.tableau.entries()) {
      // The first place that can be moved gives the longest run; an empty column gives -1, which
      // the search for a partner rules out.
      const from = cards.findIndex((_, at) => isMovableRun(cards, at));
      const partner = game.tableau.findIndex(
        (other, at) => at !== column && from >= 0 && other.at(-1)?.categoryIdx === cards[from]!.categoryIdx,
      );
      if (partner < 0 || tapCard(game, { column, at: from }).type !== "selected") continue;
      tapCard(game, { column: partner, at: game.tableau[partner]!.length - 1 });
    }
    const column = game.tableau.findIndex((cards) => cards.length);
    const run = game.tableau[column]?.findIndex((_, at) => isMovableRun(game.tableau[column]!, at));
    if (column >= 0) tapCard(game, { column, at: run! });
    else {
      // The stock is touched only when all columns are empty.
      drawCard(game);
      tapCard(game);
    }
    // The card's own category chooses the foundation, so this player never picks a wrong one.
    if (game.selection) tapFoundation(game, game.selection.fromCard.categoryIdx);
  }
  return game.won;
}

test("10,000 deals can be won", () => {
  for (let deal = 1; deal <= 10_000; deal++) {
    // One to four categories of 2 to 10 cards: deal 7 has four, with 9, 10, 2 and 3.
    const game = dealSolitaire(
      categoriesOf(...Array.from({ length: 1 + (deal % 4) }, (_, at) => 2 + ((deal + at) % 9))),
    );
    if (!play(game)) throw new Error(`deal ${deal} can't be won`);
    if (game.score < game.total) throw new Error(`deal ${deal} gave too few points`);
  }
});
