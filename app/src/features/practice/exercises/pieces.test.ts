/*
 * Checks how a word is cut into pieces and how a board of those pieces reacts to taps. The cutting
 * tests compare plain lists of names or strings, while the board tests carry the board from one
 * tap to the next, because tapTile returns a new board and leaves the old one as it was.
 */
import type { PhonicsSegment } from "@velmo/protocol";
import { expect, test } from "vitest";
import { cutIntoSounds, cutIntoSyllables, layPieces, makeVowelDecoy, tapTile, type PieceBoard } from "./pieces";

const names = (pieces: { name: string }[]) => pieces.map((piece) => piece.name);
const spells = (...parts: string[]) => parts.map((spell) => ({ spell }));

// Each row holds the word, its splitPindu, its splitWord and the expected names. A separator in
// the word wins over both splits, which is why the first three rows need no usable one.
test.each([
  ["ice cream", [], "ice cream", ["ice", " ", "cream"]],
  ["ice-cream", [], "ice-cream", ["ice", "-", "cream"]],
  ["o'clock", [], "o'clock", ["o", "'", "clock"]],
  ["rainbow", spells("rain", "bow"), "rainbow", ["rain", "bow"]],
  ["rainbow", [], "rain‧bow", ["rain", "bow"]],
  ["cat", [], "cat", ["cat"]],
  // pieces that don't make the word would teach a wrong spelling
  ["rainbow", spells("rein", "bow"), "rain‧bow", ["rain", "bow"]],
])("%s falls into syllables", (word, splitPindu, splitWord, pieces) =>
  expect(names(cutIntoSyllables({ word, splitPindu, splitWord }))).toEqual(pieces),
);

/**
 * Positions are letter indexes in the word and may have holes: 1 and 3 in cake are two runs, so
 * a_e yields two pieces.
 */
const part = (v: 0 | 1 | 2, sound: string, ...position: number[]): PhonicsSegment => ({
  v,
  sound,
  position,
  break: 0,
  sound2: "",
});
const c = part(0, "k_c", 0);
const a_e = part(1, "eɪ_a-e", 1, 3);
const k = part(0, "k_k", 2);

test.each([
  ["cake", [c, a_e, k], ["c consonant k_c", "a vowel eɪ_a-e", "k consonant k_k", "e consonant "]],
  [
    "cakes",
    [c, a_e, k, part(0, "s_s", 4)],
    ["c consonant k_c", "a vowel eɪ_a-e", "k consonant k_k", "e consonant ", "s consonant s_s"],
  ],
  [
    "ship",
    [part(0, "ʃ_sh", 0, 1), part(1, "ɪ_i", 2), part(0, "p_p", 3)],
    ["sh consonant ʃ_sh", "i vowel ɪ_i", "p consonant p_p"],
  ],
  ["cake", [c, k], ["cake consonant undefined"]],
])("%s falls into sounds", (word, phonics, pieces) => {
  // The sound is part of the string so that a silent piece (trailing blank) differs from one cut
  // without phonics, which reads "undefined". With only c and k the names join to "ck", not
  // "cake", and the whole word comes back.
  expect(
    cutIntoSounds({ word, phonics, splitWord: word }).map(({ name, kind, sound }) => `${name} ${kind} ${sound}`),
  ).toEqual(pieces);
});

test.each([
  ["cat", /^c[eiou]t$/],
  ["Apple", /^([EIOU]pple|Appl[aiou])$/],
  ["rhythm", /^rhy[aeiou]thm$/],
])("the decoy of %s differs by one vowel", (word, decoy) => {
  // The draw is random, so one round could miss a bad decoy.
  for (let i = 0; i < 30; i++) expect(makeVowelDecoy(word)).toMatch(decoy);
});

/**
 * Finds the tile by name because layPieces shuffles. The name must be on the board: an index of -1
 * would make tapTile throw while a slot is open.
 */
function tap(board: PieceBoard, name: string) {
  const tapped = tapTile(
    board,
    board.tiles.findIndex((tile) => tile.name === name),
  );
  // Refused and ignored taps bring no board, so the one passed in stands for them.
  return { ...tapped, board: "board" in tapped ? tapped.board : board };
}

test("pieces only go where they fit; a piece taken back leaves its gap to the next", () => {
  let board = layPieces(cutIntoSyllables({ word: "computer", splitPindu: spells("com", "pu", "ter"), splitWord: "" }));
  const refused = tap(board, "pu");
  expect(refused).toMatchObject({ result: "refused", expected: { name: "com" } });
  board = tap(board, "com").board;
  board = tap(board, "pu").board;
  const back = tap(board, "com");
  expect(back.result).toBe("takenBack");
  // Slots 0 and 2 are open now, but only the first open one counts, and it wants "com".
  expect(tap(back.board, "ter").result).toBe("refused");
  board = tap(back.board, "com").board;
  const solved = tap(board, "ter");
  expect(solved.result).toBe("solved");
  // With every slot full, tapTile returns before it looks at the tile, so nothing can be taken
  // back.
  expect(tap(solved.board, "com").result).toBe("ignored");
});

test("a word of one piece lies beside a look-alike", () => {
  const board = layPieces(cutIntoSyllables({ word: "cat", splitPindu: [], splitWord: "cat" }));
  expect(board.tiles).toHaveLength(2);
  const decoy = board.tiles.find((tile) => tile.name !== "cat")!;
  expect(tap(board, decoy.name).result).toBe("refused");
  expect(tap(board, "cat").result).toBe("solved");
});

test("the pieces never lie as the word has them", () => {
  const board = layPieces(
    cutIntoSyllables({ word: "computer", splitPindu: spells("com", "pu", "ter"), splitWord: "" }),
    () => 0.999, // moves nothing
  );
  // The unmoved order com, pu, ter is turned by one place: the first tile goes to the end.
  expect(names(board.tiles)).toEqual(["pu", "ter", "com"]);
});
