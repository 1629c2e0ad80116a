import { shuffleWith } from "@velmo/rules";
import { toldApart, type GameWord } from "../shared/gameWords";

export type MatchCard = {
  wordId: number;
  /** An English card shows the word, a meaning card the meaning. */
  word: string;
  explain: string;
  audio: string;
  /** Picked on its side. */
  current: boolean;
  /** Collected. */
  finish: boolean;
};
export type Side = "english" | "meanings";
export type MatchGame = {
  words: readonly GameWord[];
  /** How many of them have been dealt. */
  cursor: number;
  /** How many the group on the board has. */
  size: number;
  english: MatchCard[];
  meanings: MatchCard[];
  collected: number;
};

const groupSize = 6;

export const createMatchGame = (words: readonly GameWord[]): MatchGame => ({
  words,
  cursor: 0,
  size: 0,
  english: [],
  meanings: [],
  collected: 0,
});

function layOut(game: MatchGame, random?: () => number) {
  const group = game.words.slice(game.cursor - game.size, game.cursor);
  const explained = toldApart(group);
  const cards = group.map(({ id, word, ukAudio }, place) => ({
    wordId: id,
    word,
    explain: explained[place]!,
    audio: ukAudio,
    current: false,
    finish: false,
  }));
  game.english = shuffleWith(cards, random).map((card) => ({ ...card }));
  game.meanings = shuffleWith(cards, random).map((card) => ({ ...card }));
}

/** The next words come onto the board, each side in an order of its own. */
export function dealGroup(game: MatchGame, random?: () => number) {
  game.size = Math.min(groupSize, game.words.length - game.cursor);
  game.cursor += game.size;
  layOut(game, random);
}
export const collectedInGroup = ({ english }: MatchGame) => english.filter(({ finish }) => finish).length;
export const isGroupDone = ({ english }: MatchGame) => english.every(({ finish }) => finish);
export const isAllDone = (game: MatchGame) => isGroupDone(game) && game.cursor >= game.words.length;

/** The same words once more; what was collected of them is to be collected again. */
export function dealAgain(game: MatchGame, random?: () => number) {
  game.collected -= collectedInGroup(game);
  layOut(game, random);
}

/** A card is picked. After a wrong pair the one that was picked first stays so. */
export function pickCard(game: MatchGame, side: Side, row: number): "ignored" | "picked" | "matched" | "wrong" {
  const card = game[side][row];
  if (!card || card.finish) return "ignored";
  for (const other of game[side]) other.current = other === card;
  const partner = game[side === "english" ? "meanings" : "english"].find(({ current }) => current);
  if (!partner) return "picked";
  if (partner.wordId !== card.wordId) {
    card.current = false;
    return "wrong";
  }
  for (const found of [card, partner]) Object.assign(found, { current: false, finish: true });
  game.collected++;
  return "matched";
}

/** The rows of a pair that is still to be found: that of the picked card, or else the first. */
export function pairToFind({ english, meanings }: MatchGame): Record<Side, number> | undefined {
  const isOpen = ({ finish }: MatchCard) => !finish;
  const wanted = [...english, ...meanings].find(({ current, finish }) => current && !finish) ?? english.find(isOpen);
  if (!wanted) return undefined;
  const isWanted = (card: MatchCard) => card.wordId === wanted.wordId && isOpen(card);
  return { english: english.findIndex(isWanted), meanings: meanings.findIndex(isWanted) };
}
