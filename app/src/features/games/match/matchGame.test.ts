/*
 * Checks the matching game through its public functions: dealing in groups, wrong pairs, playing a
 * group again, hints and equal meanings. The sides are shuffled, so the helpers find cards by
 * wordId and no test relies on a row.
 */
import { expect, test } from "vitest";
import type { GameWord } from "../shared/gameWords";
import {
  collectedInGroup,
  createMatchGame,
  dealAgain,
  dealGroup,
  isAllDone,
  isGroupDone,
  pairToFind,
  pickCard,
  type MatchGame,
  type Side,
} from "./matchGame";

/**
 * The first group is already dealt; a given `meaning` is shared by all the words.
 */
const gameOf = (count: number, meaning?: string) => {
  const words = Array.from({ length: count }, (_, at) => ({
    id: at + 1,
    word: `word${at + 1}`,
    meaning: meaning ?? `词${at + 1}`,
  }));
  const game = createMatchGame(words as GameWord[]);
  dealGroup(game);
  return game;
};
const pick = (game: MatchGame, side: Side, id: number) =>
  pickCard(
    game,
    side,
    game[side].findIndex(({ wordId }) => wordId === id),
  );
function collect(game: MatchGame, count = game.size) {
  // The filter makes its own list, so cards finished along the way don't disturb the loop.
  for (const { wordId } of game.english.filter(({ finish }) => !finish).slice(0, count)) {
    pick(game, "meanings", wordId);
    expect(pick(game, "english", wordId)).toBe("matched");
  }
}

test("fourteen words come in groups of six, six and two", () => {
  const game = gameOf(14);
  const sizes = [game.size];
  while (!isAllDone(game)) {
    collect(game);
    if (!isAllDone(game)) dealGroup(game);
    else break;
    sizes.push(game.size);
  }
  expect([sizes, game.collected]).toEqual([[6, 6, 2], 14]);
});

test("after a wrong pair the first card is still picked, and its partner can be tried again", () => {
  const game = gameOf(3);
  expect(pick(game, "meanings", 1)).toBe("picked");
  // Word 2 is put down again while meaning 1 stays picked, which is why the next pick matches at
  // once.
  expect(pick(game, "english", 2)).toBe("wrong");
  expect(pick(game, "english", 1)).toBe("matched");
  expect(pick(game, "english", 1)).toBe("ignored");
});

test("a group that is played again gives back what was collected of it", () => {
  const game = gameOf(8);
  // Of 8 words 6 are dealt and 4 collected; dealAgain takes those 4 off, leaving 0.
  collect(game, 4);
  dealAgain(game);
  expect([game.collected, collectedInGroup(game), isGroupDone(game)]).toEqual([0, 0, false]);
});

test("a hint shows the partner of the picked card, or else the first pair", () => {
  const game = gameOf(4);
  // The default is worked out at each call, so the second check sees the card picked in between.
  const wordsAt = (rows = pairToFind(game)!) => [
    game.english[rows.english]!.wordId,
    game.meanings[rows.meanings]!.wordId,
  ];
  const [first] = game.english;
  expect(wordsAt()).toEqual([first!.wordId, first!.wordId]);
  pick(game, "meanings", 3);
  expect(wordsAt()).toEqual([3, 3]);
});

test("two words that mean the same are told apart by their cards, not by luck", () => {
  const game = gameOf(2, "大的");
  expect(pick(game, "english", 1)).toBe("picked");
  // Pairs are compared by wordId, so the same meaning on another word's card doesn't match.
  expect(pick(game, "meanings", 2)).toBe("wrong");
  // Both cards must still read differently, or the learner couldn't know which one belongs to the
  // word.
  expect(new Set(game.meanings.map(({ explain }) => explain)).size).toBe(2);
});
