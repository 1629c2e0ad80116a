import type { WordFamiliarity, WordRecord } from "@velmo/protocol";
import { shuffleWith } from "@velmo/rules";
import { parseJsonList, parseJsonValue } from "../../../core/json";
import { isRecord } from "../../../study/readWord";
import { playableWords, turnedTo } from "../shared/gameWords";

export type PairExample = { sentence: string; meaning: string };
export type PairWord = {
  id: string;
  word: string;
  meaning: string;
  audio: string;
  /** 1: a favourite. */
  collect: number;
  studyType: WordFamiliarity;
  wordNo: number;
  /** null when the word has none; not there until it was looked up. */
  example?: PairExample | null;
  exampleLoaded?: boolean;
};
export type PairCard = {
  id: string;
  /** The word whose pair it belongs to. */
  pairId: string;
  kind: "word" | "meaning";
  text: string;
  /** Its place on the table. */
  slot: number;
  /** Which deal brought it, and as which card of that deal. */
  batch: number;
  order: number;
};
export type PairGameState = {
  words: PairWord[];
  /** How many of them have been dealt. */
  cursor: number;
  cards: PairCard[];
  /** The English card that is held, or "". */
  selected: string;
  /** The pair that was found and is being looked at. */
  pending: { word: PairWord; cardIds: [string, string] } | null;
  collected: PairWord[];
  /** Wrong tries by word id; a hint counts as one. */
  errors: Record<string, number>;
  streak: number;
  bestStreak: number;
  phase: "playing" | "merging" | "complete" | "empty";
  batch: number;
};

export const createPairGameState = (words: readonly PairWord[]): PairGameState => ({
  words: [...words],
  cursor: 0,
  cards: [],
  selected: "",
  pending: null,
  collected: [],
  errors: {},
  streak: 0,
  bestStreak: 0,
  phase: words.length ? "playing" : "empty",
  batch: 0,
});

/** Each word once, beginning with the one at `start`. */
export function preparePairWords(records: readonly WordRecord[], isUS: boolean, start: number): PairWord[] {
  const words = new Map<string, PairWord>();
  for (const { id, word, meaning, audio, ukAudio, collect, studyType, wordNo } of playableWords(records)) {
    if (!word.trim() || words.has(String(id))) continue;
    words.set(String(id), {
      id: String(id),
      word: word.trim(),
      meaning,
      audio: (isUS ? audio || ukAudio : ukAudio || audio) || "",
      collect: collect === 1 ? 1 : 0,
      studyType: studyType ?? 0,
      wordNo: wordNo ?? 0,
    });
  }
  return turnedTo([...words.values()], start % (words.size || 1));
}

const entities: [written: RegExp, meant: string][] = [
  [/&nbsp;/gi, " "],
  [/&amp;/gi, "&"],
  [/&quot;/gi, '"'],
  [/&(#39|#x27|apos);/gi, "'"],
  [/&lt;/gi, "<"],
  [/&gt;/gi, ">"],
];
export function stripTagsAndEntities(value: unknown): string {
  if (typeof value !== "string") return "";
  return entities
    .reduce((text, [written, meant]) => text.replace(written, meant), value.replace(/<[^>]*>/g, ""))
    .trim();
}

/** The first sentence of a word that says more than the word itself. */
export function pickPairExample(record: { sentences?: unknown; sentence?: unknown }, word: string): PairExample | null {
  for (const found of [...parseJsonList(record.sentences), parseJsonValue(record.sentence)]) {
    if (!isRecord(found)) continue;
    const sentence = stripTagsAndEntities(found.sentence || found.enContent);
    if (sentence && sentence.toLowerCase() !== word.trim().toLowerCase())
      return { sentence, meaning: stripTagsAndEntities(found.meaning || found.cnContent) };
  }
  return null;
}

const mostAtOnce = 5;

/** Lays up to `count` new pairs on the table, in its holes first, and answers with their cards. */
export function dealPairCards(
  state: PairGameState,
  count = mostAtOnce,
  mostPairs = 10,
  random: () => number = Math.random,
): PairCard[] {
  if (state.phase !== "playing" || state.pending) return [];
  const room = mostPairs - state.cards.length / 2;
  const pairs = Math.trunc(Math.min(count, mostAtOnce, state.words.length - state.cursor, room));
  if (pairs <= 0) return [];
  const fresh = state.words.slice(state.cursor, state.cursor + pairs).flatMap(({ id, word, meaning }) => [
    { id: `${id}:word`, pairId: id, kind: "word" as const, text: word },
    { id: `${id}:meaning`, pairId: id, kind: "meaning" as const, text: meaning },
  ]);
  state.batch++;
  const taken = new Set(state.cards.map(({ slot }) => slot));
  const dealt = shuffleWith(fresh, random).map((card, order) => {
    let slot = 0;
    while (taken.has(slot)) slot++;
    taken.add(slot);
    return { ...card, slot, batch: state.batch, order };
  });
  state.cards.push(...dealt);
  state.cursor += pairs;
  return dealt;
}

type Outcome =
  | { type: "ignored" | "choose-word" }
  | { type: "selected" | "cancelled" | "matched"; word: PairWord }
  | { type: "wrong"; cardId: string };

/** A tap on a card. */
export function selectPairCard(state: PairGameState, cardId: string): Outcome {
  const card = state.cards.find(({ id }) => id === cardId);
  if (state.phase !== "playing" || state.pending || !card) return { type: "ignored" };
  const wordOf = ({ pairId }: PairCard) => state.words.find(({ id }) => id === pairId)!;
  if (card.kind === "word") {
    const isHeld = state.selected === cardId;
    state.selected = isHeld ? "" : cardId;
    return { type: isHeld ? "cancelled" : "selected", word: wordOf(card) };
  }
  const held = state.cards.find(({ id }) => id === state.selected);
  if (!held) return { type: "choose-word" };
  const word = wordOf(held);
  if (card.pairId !== held.pairId && card.text === word.meaning) {
    // Two words mean the same: whichever card is tapped, it is right.
    const own = state.cards.find(({ kind, pairId }) => kind === "meaning" && pairId === held.pairId)!;
    [own.pairId, card.pairId] = [card.pairId, own.pairId];
  }
  if (card.pairId !== held.pairId) {
    state.errors[word.id] = (state.errors[word.id] ?? 0) + 1;
    state.streak = 0;
    return { type: "wrong", cardId };
  }
  state.pending = { word, cardIds: [held.id, cardId] };
  state.phase = "merging";
  return { type: "matched", word };
}

/** The found pair leaves the table and joins the collection. */
export function completePairMerge(state: PairGameState): boolean {
  if (!state.pending) return false;
  const { word, cardIds } = state.pending;
  state.cards = state.cards.filter(({ id }) => !cardIds.includes(id));
  state.collected.push(word);
  state.streak++;
  state.bestStreak = Math.max(state.bestStreak, state.streak);
  state.selected = "";
  state.pending = null;
  state.phase = state.cards.length || state.cursor < state.words.length ? "playing" : "complete";
  return true;
}

/** Closes the holes, in a new order. */
export function tidyPairCards(state: PairGameState, random: () => number = Math.random) {
  if (state.phase !== "playing") return;
  for (const [slot, card] of shuffleWith(state.cards, random).entries()) card.slot = slot;
}

export const buildPairReport = ({ collected, errors, bestStreak }: PairGameState) => ({
  correct: collected.filter(({ id }) => !errors[id]),
  wrong: collected.filter(({ id }) => errors[id]),
  bestStreak,
});
