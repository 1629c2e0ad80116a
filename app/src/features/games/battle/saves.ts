import type { BattleMonster } from "@velmo/protocol";
import { isRecord } from "../../../study/readWord";
import { readStored, removeStored, writeStored } from "../../../platform/storage";
import { newStatus, type Battle, type BattleCard, type BattleSource, type BattleStatus } from "./battle";

/** One battle, however often it is gone on with, and the cards that it has won. */
export type Run = { runId: string; winCards: number };
type BattleSave = {
  status: BattleStatus & Run;
  deck: number[];
  hand: number[];
  reserve: number[];
  wrongWordIds: number[];
};

/** The same words in any order are the same battle. */
export function saveKey(userNo: string, source: BattleSource, wordIds: readonly number[]) {
  const words = source === 2 ? [...new Set(wordIds.map(String))].sort().join("|") : "";
  return `monster-battle-v1:${userNo}:${source}:${words}`;
}

const idsOf = (cards: readonly BattleCard[]) => cards.map(({ id }) => id);

/** False when this phone has no room for it. */
export function saveBattle(key: string, battle: Battle, run: Run): boolean {
  const { status, deck, hand, reserve, wrongWordIds } = battle;
  const save: BattleSave = {
    status: { ...status, ...run },
    deck: idsOf(deck),
    hand: idsOf(hand),
    reserve: idsOf(reserve),
    wrongWordIds,
  };
  const isSaved = writeStored(key, save);
  if (isSaved && isFirstPlace(key)) formerPlaces.forEach(removeStored);
  return isSaved;
}
export function forgetBattle(key: string) {
  removeStored(key);
  if (isFirstPlace(key)) formerPlaces.forEach(removeStored);
}

/** Cards that a battle has won belong to it also while nobody plays it. */
export function rewardBattle(key: string, runId: string, cards: number) {
  const save = readStored<BattleSave>(key);
  if (save?.status?.runId !== runId) return;
  save.status.winCards = (save.status.winCards || 0) + cards;
  writeStored(key, save);
}
export function cardsWon(key: string, runId: string): number {
  const { status } = readStored<BattleSave>(key) ?? {};
  return status?.runId === runId ? status.winCards : 0;
}

/** Where a battle with one's own cards was kept before each learner had a place of her own. */
const formerPlaces = ["cardLevel_status", "cardLevel_userCards", "cardLevel_cardIds"] as const;
const isFirstPlace = (key: string) => key.endsWith(":1:");
function formerSave(): unknown {
  const [status, hand, deck] = formerPlaces.map((place) => readStored(place));
  if (!isRecord(status) || !Array.isArray(hand)) return undefined;
  const { reserveHand, ...rest } = status;
  const reserve = Array.isArray(reserveHand) ? reserveHand : [];
  return { status: rest, deck, hand: idsOf(hand), reserve: idsOf(reserve) };
}

/** The battle that was broken off, if it can be gone on with: its cards and its monster must still be there. */
export function keptBattle(
  key: string,
  source: BattleSource,
  cards: readonly BattleCard[],
  monsters: readonly BattleMonster[],
): { battle: Battle; run: Run } | undefined {
  const save = (readStored(key) ?? (source === 1 ? formerSave() : undefined)) as BattleSave | undefined;
  if (!isRecord(save) || !isRecord(save.status)) return undefined;
  const { status, wrongWordIds } = save;
  const lists = [save.deck, save.hand, save.reserve];
  if (!lists.every(Array.isArray) || !save.deck.length || !save.hand.length) return undefined;
  const byId = new Map(cards.map((card) => [String(card.id), card]));
  const [deck, hand, reserve] = lists.map((ids) => ids.map((id) => byId.get(String(id)))) as BattleCard[][];
  if (!deck!.every(Boolean)) return undefined;

  const { curDeckCardIndex: dealt, curMonsterIndex, userValue } = status;
  const out = [...hand!, ...reserve!];
  if (!Number.isInteger(dealt) || dealt < out.length || dealt > deck!.length) return undefined;
  if (!out.every((card) => deck!.slice(0, dealt).includes(card))) return undefined;
  const level = monsters[curMonsterIndex]?.monster;
  if (level === undefined || (status.monsterId ?? level) !== level) return undefined;
  if (!Number.isFinite(userValue) || (source === 1 && userValue <= 0)) return undefined;

  const { runId, winCards, ...rest } = status;
  const battle: Battle = {
    source,
    monsters,
    deck: deck!,
    hand: hand!,
    reserve: reserve!,
    selected: hand!.at(-1)!.id,
    wrongWordIds: Array.isArray(wrongWordIds) ? wrongWordIds : [],
    status: { ...newStatus(source, level), ...rest },
    isOver: false,
  };
  return { battle, run: { runId: runId || newRunId(), winCards: Number(winCards) || 0 } };
}

export const newRunId = () => Date.now().toString(36) + Math.random().toString(36).slice(2);
