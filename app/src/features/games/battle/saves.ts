import type { BattleMonster } from "@velmo/protocol";
import { isRecord } from "../../../study/readWord";
import { readStored, removeStored, writeStored } from "../../../platform/storage";
import type { Battle, BattleCard, BattleSource, BattleStatus } from "./battle";

type BattleSave = {
  status: BattleStatus & { winCards: number };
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
export function saveBattle(key: string, battle: Battle, winCards: number): boolean {
  const { status, deck, hand, reserve, wrongWordIds } = battle;
  const save: BattleSave = {
    status: { ...status, winCards },
    deck: idsOf(deck),
    hand: idsOf(hand),
    reserve: idsOf(reserve),
    wrongWordIds,
  };
  return writeStored(key, save);
}
export const forgetBattle = removeStored;

/** The battle that was broken off, if it can be gone on with: its cards and its monster must still be there. */
export function keptBattle(
  key: string,
  source: BattleSource,
  cards: readonly BattleCard[],
  monsters: readonly BattleMonster[],
): { battle: Battle; winCards: number } | undefined {
  const save = readStored<BattleSave>(key);
  if (!isRecord(save) || !isRecord(save.status)) return undefined;
  const { status, deck, hand, reserve, wrongWordIds } = save;
  if (![deck, hand, reserve].every(Array.isArray) || !deck.length || !hand.length) return undefined;
  const { curDeckCardIndex: dealt, curMonsterIndex, monsterId, userValue } = status;
  if (!Number.isInteger(dealt) || dealt < hand.length + reserve.length || dealt > deck.length) return undefined;
  if (monsters[curMonsterIndex]?.monster !== monsterId) return undefined;
  if (!Number.isFinite(userValue) || (source === 1 && userValue <= 0)) return undefined;
  const byId = new Map(cards.map((card) => [card.id, card]));
  const out = new Set(deck.slice(0, dealt));
  if (!deck.every((id) => byId.has(id)) || ![...hand, ...reserve].every((id) => out.has(id))) return undefined;
  const found = (ids: number[]) => ids.map((id) => byId.get(id)!);
  const { winCards, ...rest } = status;
  const battle: Battle = {
    source,
    monsters,
    deck: found(deck),
    hand: found(hand),
    reserve: found(reserve),
    selected: hand.at(-1)!,
    wrongWordIds: Array.isArray(wrongWordIds) ? wrongWordIds : [],
    status: rest,
    isOver: false,
  };
  return { battle, winCards: Number(winCards) || 0 };
}
