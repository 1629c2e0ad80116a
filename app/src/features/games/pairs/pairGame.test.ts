/*
 * Tests the rules of the pair game and of its stored rounds without a page: which words are taken,
 * how cards are dealt, matched and tidied, when a stored state is refused and how many rounds are
 * kept. `round` numbers its words from 1, so card ids such as "2:word" can be written out by hand.
 * A pair is collected in two steps, the matching tap and then completePairMerge, because taps are
 * ignored in between.
 */
import { expect, test } from "vitest";
import type { WordRecord } from "@velmo/protocol";
import { testBrowser } from "../../../core/testBrowser";
import {
  buildPairReport,
  completePairMerge,
  createPairGameState,
  dealPairCards,
  pickPairExample,
  preparePairWords,
  selectPairCard,
  tidyPairCards,
  type PairGameState,
} from "./pairGame";

testBrowser(() => null); // the session looks for one as soon as it is loaded
/**
 * Imported only now, as static imports would be run before the line above.
 */
const { buildPairProgressKey, createPairProgressStore, validatePairGame } = await import("./pairProgress");

/**
 * `ukAudio` is empty, so the recording falls back to "us" even when the British one is wanted.
 */
const record = (id: number, word: string, meaning = `词${id}`) =>
  ({ id, word, trans: "", wordExplain: JSON.stringify([meaning]), audio: "us", ukAudio: "" }) as WordRecord;
/**
 * With a `meaning` all words share it; without one, each gets its own from the default in
 * `record`.
 */
const round = (count: number, meaning?: string) =>
  createPairGameState(
    preparePairWords(
      Array.from({ length: count }, (_, at) => record(at + 1, `word${at + 1}`, meaning)),
      false,
      0,
    ),
  );

/**
 * The word must not be held yet, since a tap on a held word puts it down again.
 */
function match(state: PairGameState, id: string, meaningOf = id) {
  selectPairCard(state, `${id}:word`);
  return selectPairCard(state, `${meaningOf}:meaning`).type;
}
function collect(state: PairGameState, ...ids: string[]) {
  for (const id of ids) {
    expect(match(state, id)).toBe("matched");
    completePairMerge(state);
  }
}

test("a round takes each playable word once, from the chosen one on", () => {
  const records = [
    record(1, "a"),
    record(2, "", "无"),
    record(3, "c", ""),
    record(1, "again"),
    record(5, "e"),
    record(6, "f"),
  ];
  // The blank word, the one without a meaning and the second id 1 fall out, which leaves a, e, f.
  // Start 4 is taken modulo 3, so the round begins at place 1, with e.
  expect(preparePairWords(records, false, 4).map(({ word, audio }) => [word, audio])).toEqual([
    ["e", "us"],
    ["f", "us"],
    ["a", "us"],
  ]);
});

// The columns are words in the round, pairs dealt before, pairs asked for and cards expected. In
// the second row 9 pairs lie on a table for 10, so one more pair, two cards, fits.
test.each([
  ["at most five pairs", 20, 0, 7, 10],
  ["no more than there is room for", 20, 9, 5, 2],
  ["what is left", 7, 5, 5, 4],
  ["nothing when all is dealt", 9, 9, 5, 0],
])("a deal brings %s", (_, words, before, asked, cards) => {
  const state = round(words);
  dealPairCards(state, 5);
  // One deal brings five pairs at most, so nine need two. A count of zero or less deals nothing.
  dealPairCards(state, before - 5);
  expect(dealPairCards(state, asked, 10)).toHaveLength(cards);
});

test("new cards fill the holes first, and tidying closes them", () => {
  const state = round(6);
  dealPairCards(state, 3);
  const holes = state.cards.filter(({ pairId }) => pairId === "2").map(({ slot }) => slot);
  collect(state, "2");
  const fresh = dealPairCards(state, 1).map(({ slot }) => slot);
  expect(fresh.sort()).toEqual(holes.sort());
  // Only pair 3 is left, so its two cards must move to places 0 and 1.
  collect(state, "1", "4");
  tidyPairCards(state);
  expect(state.cards.map(({ slot }) => slot).sort()).toEqual([0, 1]);
});

test("a wrong try counts against the word that is held, and breaks the chain", () => {
  const state = round(3);
  dealPairCards(state);
  collect(state, "1");
  // With no word held this is no wrong try, so it adds no error.
  expect(selectPairCard(state, "3:meaning").type).toBe("choose-word");
  expect(match(state, "2", "3")).toBe("wrong");
  expect(state).toMatchObject({ selected: "2:word", errors: { 2: 1 }, streak: 0, bestStreak: 1 });
  // The wrong try left word 2 held; it is put down here so that `collect` can pick it up anew.
  expect(selectPairCard(state, "2:word").type).toBe("cancelled");
  collect(state, "2", "3");
  expect(state.phase).toBe("complete");
  const { correct, wrong, bestStreak } = buildPairReport(state);
  expect([correct.length, wrong.map(({ word }) => word), bestStreak]).toEqual([2, ["word2"], 2]);
});

test("two words that mean the same take either card", () => {
  const state = round(2, "大的");
  dealPairCards(state);
  // The tapped meaning card was dealt for word 2, so the two meaning cards swap their `pairId`.
  // Word 2 is then left with the card "1:meaning", and the stored round must still pass.
  expect(match(state, "1", "2")).toBe("matched");
  completePairMerge(state);
  expect(match(state, "2", "1")).toBe("matched");
  expect(validatePairGame(state)).toEqual(state);
});

// "<b>Tea</b>" without its tags is the word itself, whatever the case, so the next sentence is
// taken.
test.each([
  [
    "its own sentence",
    { sentences: '[{"sentence":"<b>Tea</b>"},{"sentence":"I like &quot;tea&quot;.","meaning":"我喜欢茶。"}]' },
    'I like "tea".',
  ],
  [
    "the single one",
    { sentences: "", sentence: '{"enContent":"Tea, please.","cnContent":"请给我茶。"}' },
    "Tea, please.",
  ],
  ["none", { sentences: "[]" }, undefined],
])("the example of a word: %s", (_, found, sentence) => expect(pickPairExample(found, "tea")?.sentence).toBe(sentence));

test("the same words in any order are the same round", () => {
  // Ids are sorted as text, which puts "30" before "4", and "x" is dropped because it isn't a
  // number.
  expect(buildPairProgressKey({ wordIds: "30|4|30|x" })).toBe("0:30|4");
  expect(buildPairProgressKey({ wordIds: "4|30", review: "1" })).toBe("1:30|4");
});

test.each<[string, (state: PairGameState) => void]>([
  ["a best chain shorter than this one", (state) => (state.bestStreak = 0)],
  ["a card far from the table", (state) => (state.cards[0]!.slot = 99)],
  ["half a pair", (state) => void state.cards.pop()],
  ["a pair being merged that isn't there", (state) => (state.phase = "merging")],
  ["a collected word on the table", (state) => void state.collected.push(state.words[1]!)],
  ["an error of an unknown word", (state) => (state.errors[77] = 1)],
  ["a card that says something else", (state) => (state.cards[0]!.text = "?")],
])("a stored round with %s isn't played on", (_, spoil) => {
  const state = round(4);
  dealPairCards(state, 3);
  collect(state, "1");
  // The round is accepted before it is spoilt, so the null below comes from that one change.
  expect(validatePairGame(state)).toEqual(state);
  spoil(state);
  expect(validatePairGame(state)).toBeNull();
});

test("ten rounds are kept for each learner, the newest first", () => {
  let owner = "ann";
  const store = createPairProgressStore(() => owner);
  const play = (wordIds: string) => store.save("ann", { wordIds }, round(2));
  for (let id = 1; id <= 11; id++) expect(play(String(id))).toBe(true);
  // The eleventh round pushed out the first. Saving round 5 again below replaces its older copy,
  // so the count stays at ten.
  expect(store.load("0:1")).toBeNull();
  expect(play("5")).toBe(true);
  expect(store.list()).toHaveLength(10);
  expect(store.load("0:5")?.options.wordIds).toBe("5");
  owner = "bob";
  expect(play("6")).toBe(false);
  expect(store.list()).toEqual([]);
});
