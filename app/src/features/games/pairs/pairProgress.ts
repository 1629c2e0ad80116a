import { isRecord } from "../../../study/readWord";
import { learnerKey } from "../../../core/kept";
import { accountNumber } from "../../../core/session";
import { readStored, writeStored } from "../../../platform/storage";
import type { GameLaunchOptions } from "../shared/launch";
import type { PairCard, PairGameState, PairWord } from "./pairGame";

export type PairProgressRecord = {
  version: 1;
  owner: string;
  key: string;
  options: { wordIds: string; review: number };
  game: PairGameState;
  updatedAt: number;
};

type RoundOptions = Partial<Pick<GameLaunchOptions, "wordIds">> & { review?: string | number };

/** The same words in any order are the same round. */
export function buildPairProgressKey({ wordIds = "", review }: RoundOptions): string {
  const ids = wordIds.split("|").filter((piece) => /^\d+$/.test(piece));
  return `${Number(review ?? 0) || 0}:${[...new Set(ids)].sort().join("|")}`;
}

const isCount = (value: unknown, most = Infinity): value is number =>
  Number.isSafeInteger(value) && (value as number) >= 0 && (value as number) <= most;
const isText = (value: unknown): value is string => typeof value === "string" && value !== "";
const areDifferent = (values: unknown[]) => new Set(values).size === values.length;

/** A copy of a stored round that can be played on, or null for one that a hand or a former version has spoilt. */
export function validatePairGame(stored: unknown): PairGameState | null {
  try {
    const game = JSON.parse(JSON.stringify(stored)) as PairGameState;
    return isSound(game) ? settled(game) : null;
  } catch {
    return null;
  }
}

function isSound(game: PairGameState): boolean {
  const { words, cards, collected, cursor, batch, streak, bestStreak, selected, errors, pending, phase } = game;
  if (!Array.isArray(words) || !words.length || !Array.isArray(cards) || !Array.isArray(collected)) return false;
  if (!isCount(cursor, words.length) || ![batch, streak, bestStreak].every((one) => isCount(one))) return false;
  if (bestStreak < streak) return false;
  if (!words.every(({ id, word, meaning }) => /^\d+$/.test(id) && isText(id) && isText(word) && isText(meaning)))
    return false;
  const byId = new Map(words.map((word) => [word.id, word]));
  if (byId.size < words.length) return false;

  const onTable = new Set(words.slice(0, cursor).map(({ id }) => id));
  for (const { id } of collected) if (!onTable.delete(id)) return false;
  if (!areSound(cards, byId, onTable) || cards.length !== 2 * onTable.size) return false;

  const cardOf = new Map(cards.map((card) => [card.id, card]));
  if (typeof selected !== "string" || (selected && cardOf.get(selected)?.kind !== "word")) return false;
  if (!isRecord(errors) || !Object.entries(errors).every(([id, count]) => byId.has(id) && isCount(count))) return false;
  if (pending) {
    const { word, cardIds } = pending;
    return (
      phase === "merging" &&
      byId.has(word.id) &&
      cardIds.length === 2 &&
      areDifferent(cardIds) &&
      cardIds.every((id) => cardOf.get(id)?.pairId === word.id)
    );
  }
  return phase === (cursor < words.length || cards.length ? "playing" : "complete");
}

/** Each pair on the table once, with both its cards, each card in a place of its own and with its word's text. */
function areSound(cards: PairCard[], words: Map<string, PairWord>, onTable: Set<string>) {
  return (
    areDifferent(cards.map(({ id }) => id)) &&
    areDifferent(cards.map(({ slot }) => slot)) &&
    areDifferent(cards.map(({ pairId, kind }) => `${pairId} ${kind}`)) &&
    cards.every(
      ({ id, pairId, kind, text, slot, batch, order }) =>
        isText(id) &&
        onTable.has(pairId) &&
        (kind === "word" || kind === "meaning") &&
        text === words.get(pairId)![kind] &&
        isCount(slot, 2 * words.size) &&
        isCount(batch) &&
        isCount(order),
    )
  );
}

/** Wherever a word stands in a round, it is the same one: a mark that is set on it shows everywhere. */
function settled(game: PairGameState): PairGameState {
  const byId = new Map(game.words.map((word) => [word.id, word]));
  const wordOf = ({ id }: PairWord) => byId.get(id)!;
  game.collected = game.collected.map(wordOf);
  game.pending &&= { ...game.pending, word: wordOf(game.pending.word) };
  return game;
}

const mostRounds = 10;

/** The rounds that a learner left on this phone, the newest first. */
export function createPairProgressStore(currentOwner: () => string = () => accountNumber() || "guest") {
  const shelf = (owner: string) => learnerKey("word-pair-progress-v1", owner);

  function roundsOf(owner: string): PairProgressRecord[] {
    const stored = readStored(shelf(owner));
    if (!Array.isArray(stored)) return [];
    return (stored as PairProgressRecord[]).filter(
      (record) =>
        isRecord(record) &&
        record.version === 1 &&
        record.owner === owner &&
        isRecord(record.options) &&
        record.key === buildPairProgressKey(record.options) &&
        Number.isFinite(record.updatedAt) &&
        validatePairGame(record.game),
    );
  }

  /** The rounds beside the one that is played: a tap shouldn't wait until ten long ones are read. */
  let beside: { place: string; rounds: PairProgressRecord[] } | undefined;
  function roundsBeside(owner: string, key: string) {
    const place = `${owner} ${key}`;
    if (beside?.place !== place) beside = { place, rounds: roundsOf(owner).filter((record) => record.key !== key) };
    return beside.rounds;
  }
  /** To be called when another page or tab may have played meanwhile. */
  const readAnew = () => void (beside = undefined);

  const list = () => roundsOf(currentOwner()).sort((a, b) => b.updatedAt - a.updatedAt);
  const load = (key: string) => list().find((record) => record.key === key) ?? null;

  /** False when the round isn't stored: somebody else plays now, or the phone has no room. */
  function save(owner: string, options: RoundOptions, state: PairGameState): boolean {
    const game = owner === currentOwner() ? validatePairGame(state) : null;
    if (!game) return false;
    const key = buildPairProgressKey(options);
    const round: PairProgressRecord = {
      version: 1,
      owner,
      key,
      options: { wordIds: options.wordIds ?? "", review: Number(options.review ?? 0) || 0 },
      game,
      updatedAt: Date.now(),
    };
    return writeStored(shelf(owner), [round, ...roundsBeside(owner, key)].slice(0, mostRounds));
  }
  return { list, load, save, readAnew };
}
