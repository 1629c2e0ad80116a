import type { BattleMonster, BattleWord } from "@velmo/protocol";
import { damageOf, healthOf, shuffleWith } from "@velmo/rules";

/** 1: with the learner's own cards, 2: with the words of a book or list. */
export type BattleSource = 1 | 2;
/** A card as the server sends it; own cards have a meaning, book words what a question needs. */
export type BattleCard = Pick<BattleWord, "id" | "title"> & Partial<BattleWord> & { image: string; trans?: string };

export type BattleReview = { correct: string[]; wrong: string[]; streak: number; best: number; defeated: number };
/** Where a battle stands, in the form in which it is kept. */
export type BattleStatus = {
  /** How many cards of the deck have been dealt. */
  curDeckCardIndex: number;
  curMonsterIndex: number;
  monsterId: number;
  /** What health the monster has left, and how many lives the learner. */
  monsterValue: number;
  userValue: number;
  /** What is asked: 1 the meaning, 2 the word, 3 its letters, 4 each time another. */
  examType: number;
  /** Answers against this monster. */
  killTimes: number;
  /** Right answers in quick succession count up to `comboUntil`. */
  attackScore: number;
  comboUntil: number;
  review: BattleReview;
};
export type Battle = {
  source: BattleSource;
  monsters: readonly BattleMonster[];
  deck: BattleCard[];
  hand: BattleCard[];
  /** Cards that came out of the hand when it grew smaller; they are dealt first. */
  reserve: BattleCard[];
  /** The card that lies on top. */
  selected: number;
  wrongWordIds: number[];
  status: BattleStatus;
  isOver: boolean;
};

const terms = { 1: { lives: 5, comboMs: 6000 }, 2: { lives: 10, comboMs: 10_000 } };
export const termsOf = (source: BattleSource) => terms[source];
/** Against a fresh monster of this level, with no card dealt yet. */
export const newStatus = (source: BattleSource, level: number): BattleStatus => ({
  curDeckCardIndex: 0,
  curMonsterIndex: 0,
  monsterId: level,
  monsterValue: healthOf(level),
  userValue: terms[source].lives,
  examType: 0,
  killTimes: 0,
  attackScore: 1,
  comboUntil: 0,
  review: { correct: [], wrong: [], streak: 0, best: 0, defeated: 0 },
});

export function newBattle(
  source: BattleSource,
  monsters: readonly BattleMonster[],
  cards: readonly BattleCard[],
  handSize: number,
  random?: () => number,
): Battle {
  const deck = shuffleWith(cards, random);
  const hand = deck.slice(0, handSize);
  return {
    source,
    monsters,
    deck,
    hand,
    reserve: [],
    selected: hand.at(-1)?.id ?? 0,
    wrongWordIds: [],
    isOver: false,
    status: { ...newStatus(source, monsters[0]!.monster), curDeckCardIndex: hand.length },
  };
}

export const monsterOf = ({ monsters, status }: Battle) => monsters[status.curMonsterIndex]!;
export const cardsLeft = ({ deck, reserve, status }: Battle) => deck.length - status.curDeckCardIndex + reserve.length;
export const wordOf = ({ word, title }: BattleCard) => word || title;

/** What the next hit would take: the chain breaks when its time has run out. */
export const comboAt = ({ status }: Battle, now: number) => (now < status.comboUntil ? status.attackScore : 1);
export const damageAt = (battle: Battle, now: number) => damageOf(comboAt(battle, now));

/** A hand that has become too large gives its last cards to the reserve. */
export function fitHand(battle: Battle, handSize: number) {
  if (battle.hand.length <= handSize) return;
  battle.reserve.unshift(...battle.hand.splice(handSize));
  battle.selected = battle.hand.at(-1)!.id;
}

export type Blow = {
  /** What the hit took; 0 for a wrong answer. */
  damage: number;
  /** The monster that fell, and how many answers that took. */
  beaten?: { monster: number; killTimes: number };
  /** A book word's first answer, which counts for its study. */
  counts: boolean;
};

/** The card that was used has been answered. */
export function answerCard(battle: Battle, card: BattleCard, isRight: boolean, now: number): Blow {
  const { source, status, wrongWordIds } = battle;
  const { review } = status;
  note(review, wordOf(card).trim(), isRight);
  status.killTimes++;
  if (!isRight) status.userValue = Math.max(0, status.userValue - 1);
  const counts = source === 2 && !wrongWordIds.includes(card.id);
  if (counts && !isRight) wrongWordIds.push(card.id);

  battle.hand = battle.hand.filter(({ id }) => id !== card.id);
  const next = isRight || source === 1 ? draw(battle) : card; // a book word comes back until it is known
  if (next) battle.hand.push(next);
  battle.selected = battle.hand.at(-1)?.id ?? 0;
  battle.isOver = !battle.hand.length || (source === 1 && status.userValue === 0);
  return { ...hit(battle, isRight, now), counts };
}

function draw({ reserve, deck, status }: Battle): BattleCard | undefined {
  const kept = reserve.shift();
  if (kept || status.curDeckCardIndex >= deck.length) return kept;
  return deck[status.curDeckCardIndex++];
}

function note(review: BattleReview, word: string, isRight: boolean) {
  const list = isRight ? review.correct : review.wrong;
  if (word && !list.includes(word)) list.push(word);
  review.streak = isRight ? review.streak + 1 : 0;
  review.best = Math.max(review.best, review.streak);
}

function hit(battle: Battle, isRight: boolean, now: number): Omit<Blow, "counts"> {
  const { source, status, monsters } = battle;
  const combo = comboAt(battle, now);
  const damage = isRight ? damageOf(combo) : 0;
  status.monsterValue = Math.max(0, status.monsterValue - damage);
  const isBeaten = isRight && status.monsterValue === 0;
  status.attackScore = isRight && !isBeaten ? combo + 1 : 1;
  status.comboUntil = isRight && !isBeaten ? now + terms[source].comboMs : 0;
  if (!isBeaten) return { damage };
  const beaten = { monster: monsterOf(battle).monster, killTimes: status.killTimes };
  status.review.defeated++;
  status.killTimes = 0;
  const next = monsters[status.curMonsterIndex + 1];
  if (next)
    Object.assign(status, {
      curMonsterIndex: status.curMonsterIndex + 1,
      monsterId: next.monster,
      monsterValue: healthOf(next.monster),
    });
  else battle.isOver = true;
  return { damage, beaten };
}
