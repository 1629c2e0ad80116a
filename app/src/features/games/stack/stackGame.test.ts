/*
 * Tests when a tile hides another, which three tiles leave the tray, how a board is made up and
 * whether it can be won. Random numbers come from a seeded generator, so a failing board can be
 * dealt again from its seed. `play` follows the way that layBoard returns, while `playsWell`
 * chooses only by what lies free and what the tray holds.
 */
import { expect, test } from "vitest";
import {
  difficulties,
  findTrayTriple,
  layBoard,
  takeTile,
  tileCount,
  tileCovers,
  tileSide,
  traySize,
  type BoardTile,
  type TileFace,
} from "./stackGame";

const deal = { size: { width: 375, height: 420 }, side: 80 };
/**
 * Only `wordId` is filled in; layBoard sets `op` on its copies.
 */
const faces = (count: number) => Array.from({ length: count }, (_, at) => ({ wordId: at + 1 }) as TileFace);
const seeded = (seed: number) => () => {
  // The product may be too large for a double to hold exactly, but it is rounded alike in each
  // run, so the sequence repeats. Seed 1 gives 1103527590, or about 0.514.
  seed = (seed * 1_103_515_245 + 12_345) % 2 ** 31;
  return seed / 2 ** 31;
};

// The limit is 0.35 * 80 = 28 px of overlap, and it must be exceeded: an offset of 52 leaves 28,
// one of 51 leaves 29.
test.each([
  ["one step on the grid hides it", 32, 0, true],
  ["two steps leave enough to see", 64, 0, false],
  ["28 px hide nothing yet", 52, 0, false],
  ["29 px in both directions do", 51, 51, true],
])("a tile on another: %s", (_, x, y, covers) => {
  const tile = (z: number, at = { x: 0, y: 0 }) => ({ ...at, z, width: 80, height: 80 }) as BoardTile;
  expect(tileCovers(tile(1, { x, y }), tile(0))).toBe(covers);
  // On the same level neither hides the other, however far they overlap.
  expect(tileCovers(tile(0, { x, y }), tile(0))).toBe(false);
});

test("two English tiles and the meaning leave the tray, a third English one stays", () => {
  // `uk` differs so that the comparison can tell which two of the three were picked.
  const english = [1, 2, 3].map((uk) => ({ wordId: 1, op: true, uk: String(uk) }) as TileFace);
  const other = { wordId: 2, op: false } as TileFace;
  const meaning = { wordId: 1, op: false } as TileFace;
  expect(findTrayTriple([english[0]!, other, english[1]!, english[2]!])).toBeUndefined();
  expect(findTrayTriple([english[0]!, other, english[1]!, english[2]!, meaning])).toEqual([
    english[0],
    english[1],
    meaning,
  ]);
});

test.each(difficulties)("a board of $label has its tiles in sets of three, all within the board", (difficulty) => {
  const { board } = layBoard({ ...deal, difficulty, faces: faces(3), random: seeded(5) });
  expect(board).toHaveLength(tileCount(difficulty));
  for (const wordId of [1, 2, 3]) {
    const kinds = board.filter(({ icon }) => icon.wordId === wordId).map(({ icon }) => icon.op);
    // A ratio, because words come unequally often: 10 triples of 3 words give one word 4 triples
    // and the others 3.
    expect(kinds.filter(Boolean)).toHaveLength(2 * kinds.filter((op) => !op).length);
  }
  // A margin of 10 px on each side: 375 - 80 - 10 = 285 and 420 - 80 - 10 = 330.
  expect(board.every(({ x, y }) => x >= 10 && x <= 285 && y >= 10 && y <= 330)).toBe(true);
});

/** Plays by the rules of the game and answers with the fullest that the tray ever was, or nothing when it was lost. */
function play(board: BoardTile[], order: readonly BoardTile[]): number | undefined {
  const tray: TileFace[] = [];
  let fullest = 0;
  for (const tile of order) {
    if (!takeTile(board, tray, tile)) return undefined;
    // Measured before a set leaves, so its third tile counts too.
    fullest = Math.max(fullest, tray.length);
    for (const face of findTrayTriple(tray) ?? []) tray.splice(tray.indexOf(face), 1);
    if (tray.length === traySize) return undefined;
  }
  return board.length || tray.length ? undefined : fullest;
}

test.each(difficulties)("4,000 boards of $label can be cleared, with two places of the tray to spare", (difficulty) => {
  const words = difficulty.groupSize;
  for (let seed = 1; seed <= 4000; seed++) {
    // Even seeds deal fewer words, as the last group of a list may: with groups of 5, seed 2 gives
    // 3 words.
    const dealt = faces(seed % 2 ? words : 1 + (seed % words));
    const { board, way } = layBoard({ ...deal, difficulty, faces: dealt, random: seeded(seed) });
    if (new Set(board.map(({ icon }) => icon.wordId)).size < dealt.length)
      throw new Error(`board ${seed} lacks a word`);
    const fullest = play(board, way);
    // Written with a negation because a lost game gives undefined: `undefined <= 5` is false, so
    // it throws too, where `fullest > 5` would let it pass.
    if (!(fullest! <= 5)) throw new Error(`board ${seed}: ${fullest} tiles in the tray`);
  }
});

/** Somebody who looks well: takes a set that lies free as a whole, or else a tile of the one that is nearest to it. */
function playsWell(board: BoardTile[]) {
  const tray: TileFace[] = [];
  while (board.length) {
    const free = board.filter(({ isCovered }) => !isCovered);
    const choices = free.map(({ icon: { wordId } }) => {
      const heldOf = (op: boolean) => tray.filter((face) => face.wordId === wordId && face.op === op).length;
      // Takes only what the set still lacks. With three English tiles held the difference is -1,
      // and slice would then cut from the end, hence the 0.
      const wanted = (op: boolean, count: number) =>
        free.filter(({ icon }) => icon.wordId === wordId && icon.op === op).slice(0, Math.max(0, count - heldOf(op)));
      const tiles = [...wanted(true, 2), ...wanted(false, 1)];
      const held = Math.min(2, heldOf(true)) + Math.min(1, heldOf(false));
      // The tiles must also fit before the set leaves: 5 in the tray and 2 more just do.
      const isWhole = held + tiles.length === 3 && tray.length + tiles.length <= traySize;
      return isWhole
        ? { tiles, worth: 10 + held }
        : { tiles: tiles.slice(0, 1), worth: tiles.length && 2 * held + tiles.length };
    });
    // A whole set is worth at least 10 and a part at most 5, so whole sets go first. There is
    // always a choice, since nothing covers the topmost tile.
    const best = choices.reduce((one, other) => (other.worth > one.worth ? other : one));
    for (const tile of best.tiles.length ? best.tiles : free.slice(0, 1)) {
      takeTile(board, tray, tile);
      for (const face of findTrayTriple(tray) ?? []) tray.splice(tray.indexOf(face), 1);
      if (tray.length === traySize) return false;
    }
  }
  return true;
}

test.each([
  ["a large phone", { width: 375, height: 534 }],
  ["a phone", { width: 375, height: 389 }],
  ["the smallest phone", { width: 320, height: 290 }],
])("who plays well wins on %s", (_, size) => {
  // The same hundred seeds for each difficulty. Tiles come out 80 px wide on both larger phones
  // and 63 on the smallest.
  const wins = difficulties.map((difficulty) => {
    const deals = Array.from({ length: 100 }, (_one, at) => ({
      difficulty,
      size,
      side: tileSide(size, 80),
      random: seeded(at + 1),
    }));
    return deals.filter((one) => playsWell(layBoard({ ...one, faces: faces(difficulty.groupSize) }).board)).length;
  });
  expect(wins[0]).toBeGreaterThan(80);
  expect(wins[1]).toBeGreaterThan(60);
  expect(wins[2]).toBeGreaterThan(20);
});
