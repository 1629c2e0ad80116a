/*
 * Plays battles through answerCard and checks damage, lives, the hand and the end of a battle,
 * then the questions, the typed letters and the saves. Time is passed in as a number and the cards
 * are dealt in a fixed order, so damage and hands can be foretold. The last two tests set up a
 * browser storage of their own before they save or read anything.
 */
import type { BattleMonster } from "@velmo/protocol";
import { expect, test } from "vitest";
import { testBrowser } from "../../../core/testBrowser";
import { answerCard, cardsLeft, damageAt, fitHand, newBattle, type Battle, type BattleSource } from "./battle";
import { deleteLetter, isRightLetter, questionOf, slotsOf, typeLetter } from "./question";
import { cardsWon, forgetBattle, keptBattle, rewardBattle, saveBattle, saveKey } from "./saves";

const monsters = [1, 2, 3].map((monster) => ({ monster, trans: "", image: "" }) as BattleMonster);
/**
 * Cards are numbered from 1. With from at 2 only the third monster is left, which stands longer
 * than the first.
 */
const battleOf = (source: BattleSource, cards: number, handSize = 3, from = 0): Battle => {
  const list = Array.from({ length: cards }, (_, at) => ({ id: at + 1, title: `word${at + 1}`, image: "" }));
  return newBattle(source, monsters.slice(from), list, handSize, () => 0.99); // in their order
};
/**
 * Answers the last card in the hand. Time is in milliseconds and stands at 0 unless given, so
 * answers without it fall in the same moment.
 */
const answer = (battle: Battle, isRight: boolean, now = 0) => answerCard(battle, battle.hand.at(-1)!, isRight, now);

test("quick answers hit harder, a late one begins anew, and so does the next monster", () => {
  const quick = battleOf(2, 20, 3, 2); // health 6
  // Gaps of 9 seconds let the damage climb from 1 to 2 to 6; the gaps of 11 seconds below keep it
  // at 1.
  expect([0, 9, 18].map((seconds) => answer(quick, true, seconds * 1000).damage)).toEqual([1, 2, 6]);
  const late = battleOf(2, 20, 3, 2);
  expect([0, 11, 22].map((seconds) => answer(late, true, seconds * 1000).damage)).toEqual([1, 1, 1]);
  // One second after the last late answer, the next hit would already be worth 2.
  expect(damageAt(late, 23_000)).toBe(2);
  const next = battleOf(2, 20);
  expect(answer(next, true).beaten).toBeUndefined();
  expect(answer(next, true).beaten).toEqual({ monster: 1, killTimes: 2 });
  expect(next.status).toMatchObject({ monsterId: 2, monsterValue: 4, killTimes: 0 });
  // No time has passed since the last hit, yet the damage is back to 1 because a new monster
  // stands there.
  expect(answer(next, true).damage).toBe(1);
});

test("a book word comes back until it is known, and its first answer alone counts", () => {
  const battle = battleOf(2, 4);
  const { id } = battle.hand.at(-1)!;
  expect(answer(battle, false).counts).toBe(true);
  expect([battle.selected, battle.hand.length]).toEqual([id, 3]);
  // The missed card is still last in the hand, so this answers the same word. It no longer counts,
  // yet the word now stands under both correct and wrong.
  expect(answer(battle, true).counts).toBe(false);
  expect(battle.status.review).toMatchObject({ correct: [`word${id}`], wrong: [`word${id}`], best: 1 });
  // More misses than there are lives: userValue stops at 0, and a battle with source 2 goes on all
  // the same.
  for (let wrong = 0; wrong < 12; wrong++) answer(battle, false);
  expect([battle.status.userValue, battle.isOver]).toEqual([0, false]);
});

test("with her own cards each answer takes a card, and the last life ends it", () => {
  const battle = battleOf(1, 20);
  for (let wrong = 0; wrong < 4; wrong++) answer(battle, false);
  // Of 20 cards four are used up and three are in the hand, which leaves 13.
  expect([battle.isOver, cardsLeft(battle)]).toEqual([false, 13]);
  answer(battle, false);
  expect(battle.isOver).toBe(true);
});

test("it is over when all cards are known or all monsters beaten", () => {
  const few = battleOf(2, 2, 3, 2);
  answer(few, true);
  expect(few.isOver).toBe(false);
  // Two hits of 1 can't beat a monster with health 6, so it is the cards that run out here.
  answer(few, true, 20_000);
  expect(few.isOver).toBe(true);
  const many = battleOf(2, 40);
  while (!many.isOver) answer(many, true);
  // The hand is still full, so this battle ended with the third monster and not for want of cards.
  expect([many.status.review.defeated, many.hand.length]).toEqual([3, 3]);
});

test("cards that no longer fit the hand are dealt first", () => {
  const battle = battleOf(2, 10, 5);
  const [, , , fourth] = battle.hand;
  // The hand shrinks from five to three. The two cards put aside still count as left, and the
  // fourth comes in after the next answer.
  fitHand(battle, 3);
  expect([battle.hand.length, cardsLeft(battle)]).toEqual([3, 7]);
  answer(battle, true);
  expect(battle.hand.at(-1)).toEqual(fourth);
});

const cards = Array.from({ length: 6 }, (_, at) => ({
  id: at + 1,
  title: `word${at + 1}`,
  trans: `词${at + 1}`,
  image: "",
}));

test("a question has one right option among those that look different, also where none were prepared", () => {
  for (let round = 0; round < 50; round++)
    for (const mode of [1, 2, 4]) {
      const { options, mode: asked, card } = questionOf(cards[round % 6]!, mode, cards, 4);
      // The mode that comes back may differ from the one asked for, so the checks go by the
      // returned one; mode 3 is passed over.
      if (asked === 3) continue;
      expect(options.filter(({ right }) => right).map(({ answer }) => answer)).toEqual([
        asked === 1 ? card.trans : card.title,
      ]);
      expect(new Set(options.map(({ answer }) => answer)).size).toBe(4);
    }
  // A title without a single letter, asked for in mode 3, comes back in mode 2.
  expect(questionOf({ id: 9, title: "999", trans: "急救", image: "" }, 3, cards, 4).mode).toBe(2);
});

test("letters go into the next free place, as large as they have to be, and signs are given", () => {
  const slots = slotsOf("T-shirt");
  // Deleting before anything is typed must do no harm. Then t is taken as T, x lands behind the
  // given hyphen and is deleted again, and shirt fills the rest.
  deleteLetter(slots);
  for (const letter of "tx") typeLetter(slots, letter);
  deleteLetter(slots);
  for (const letter of "shirt") typeLetter(slots, letter);
  expect(slots.map(({ typed }) => typed).join("")).toBe("T-shirt");
  expect(slots.every(isRightLetter)).toBe(true);
});

test("a battle goes on where it was, unless its cards or its monster have changed", () => {
  testBrowser(() => null);
  const battle = newBattle(2, monsters, cards, 3);
  answer(battle, true);
  answer(battle, false);
  const key = saveKey("ann", 2, [3, 1, 3]);
  // Neither the order of the ids nor a repeated one makes another key.
  expect(key).toBe(saveKey("ann", 2, [1, 3]));
  const run = { runId: "r1", winCards: 2 };
  expect(saveBattle(key, battle, run)).toBe(true);
  expect(keptBattle(key, 2, cards, monsters)).toEqual({ battle, run });
  expect(keptBattle(key, 2, cards.slice(1), monsters)).toBeUndefined();
  expect(keptBattle(key, 2, cards, monsters.slice(1))).toBeUndefined();
  // One card is added to the two already won, which makes 3; a reward under another run's id
  // changes nothing.
  rewardBattle(key, "r1", 1);
  rewardBattle(key, "another", 1);
  expect([cardsWon(key, "r1"), cardsWon(key, "another")]).toEqual([3, 0]);
});

test("a battle that an earlier version kept goes on, and moves to its new place", () => {
  const { stored } = testBrowser(() => null);
  // The monster index counts from zero, so 1 means monster 2, which is expected with its full
  // health of 4.
  const status = { curDeckCardIndex: 4, curMonsterIndex: 1, userValue: 3, reserveHand: [cards[3]] };
  const lay = () => {
    localStorage.setItem("cardLevel_status", JSON.stringify(status));
    localStorage.setItem("cardLevel_userCards", JSON.stringify(cards.slice(0, 3)));
    localStorage.setItem("cardLevel_cardIds", JSON.stringify(cards.map(({ id }) => String(id))));
  };
  lay();
  const key = saveKey("ann", 1, []);
  // The old records aren't given to a battle with source 2, and asking for it leaves them in place
  // for the next call.
  expect(keptBattle(saveKey("ann", 2, [1]), 2, cards, monsters)).toBeUndefined();
  const { battle, run } = keptBattle(key, 1, cards, monsters)!;
  expect([battle.hand.length, battle.reserve, battle.status]).toMatchObject([
    3,
    [cards[3]],
    { userValue: 3, monsterId: 2, monsterValue: 4, examType: 0 },
  ]);
  saveBattle(key, battle, run);
  expect([...stored.keys()]).toEqual([key]);
  lay();
  // The old records must go as well, or the forgotten battle would be found in them again.
  forgetBattle(key);
  expect(stored.size).toBe(0);
});
