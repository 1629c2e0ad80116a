import type { PhonicsSegment } from "@velmo/protocol";
import { shuffleWith } from "@velmo/rules";
import { soundKind, syllableKind, type PartKind } from "../../../ui/wordColours";

/** A piece of a word, in the colour of its kind. A separator (blank, hyphen, apostrophe) is given. */
export type Piece = { name: string; kind: PartKind; isSymbol?: boolean; sound?: string };

const separators = [" ", "-", "'"];

function cutAtSeparator(word: string, kind: PartKind): Piece[] | undefined {
  const separator = separators.find((mark) => word.includes(mark));
  return separator === undefined
    ? undefined
    : word
        .split(separator)
        .flatMap((name, at): Piece[] => [...(at ? [{ name: separator, kind, isSymbol: true }] : []), { name, kind }])
        .filter((piece) => piece.name);
}

const joined = (names: readonly string[]) => names.join("");

export function cutIntoSyllables({
  word,
  splitPindu,
  splitWord,
}: {
  word: string;
  splitPindu: readonly { spell: string }[];
  splitWord: string;
}): Piece[] {
  const names = [splitPindu.map((piece) => piece.spell), splitWord.split("‧")].find((cut) => joined(cut) === word) ?? [
    word,
  ];
  return cutAtSeparator(word, "syllable-a") ?? names.map((name, at) => ({ name, kind: syllableKind(at) }));
}

/** One piece for each sound. Letters that make a sound across another one (a_e in cake) part: the first keeps the sound, the last is silent. */
export function cutIntoSounds({
  word,
  phonics,
  splitWord,
}: {
  word: string;
  phonics: readonly PhonicsSegment[];
  splitWord: string;
}): Piece[] {
  const bySeparator = cutAtSeparator(word, "other");
  if (bySeparator) return bySeparator;
  const pieces = phonics
    .flatMap((part) => {
      const starts = part.position.filter((at) => !part.position.includes(at - 1));
      return starts.map((start, run) => {
        let end = start + 1;
        while (part.position.includes(end)) end++;
        const own = run === 0;
        return {
          start,
          name: word.slice(start, end),
          kind: own ? soundKind(part) : "consonant",
          sound: own ? part.sound : "",
        };
      });
    })
    .sort((one, other) => one.start - other.start)
    .map(({ name, kind, sound }): Piece => ({ name, kind, sound }));
  if (pieces.length && joined(pieces.map((piece) => piece.name)) === word) return pieces;
  const syllables = splitWord.split("‧");
  return joined(syllables) === word
    ? syllables.map((name) => ({ name, kind: "consonant" }))
    : [{ name: word, kind: "consonant" }];
}

const vowels = ["a", "e", "i", "o", "u"];

/** A misspelling by one vowel, so that a word of one piece still asks something. */
export function makeVowelDecoy(text: string, random: () => number = Math.random): string {
  const draw = <T>(list: readonly T[]) => list[Math.floor(random() * list.length)]!;
  const places = [...text].flatMap((letter, at) => (vowels.includes(letter.toLowerCase()) ? [at] : []));
  if (!places.length) {
    const middle = Math.floor(text.length / 2);
    return text.slice(0, middle) + draw(vowels) + text.slice(middle);
  }
  const at = draw(places);
  const old = text[at]!;
  const other = draw(vowels.filter((vowel) => vowel !== old.toLowerCase()));
  return text.slice(0, at) + (old === old.toLowerCase() ? other : other.toUpperCase()) + text.slice(at + 1);
}

/** The answer row above, the shuffled tiles below. `selectIndex` is the tile that lies in a slot. */
export type PieceBoard = {
  slots: (Piece & { selectIndex?: number })[];
  tiles: { name: string; kind: PartKind; isSelected: boolean }[];
};

export function layPieces(pieces: readonly Piece[], random: () => number = Math.random): PieceBoard {
  const asked = pieces.filter((piece) => !piece.isSymbol);
  const decoys = asked.length === 1 ? [{ ...asked[0]!, name: makeVowelDecoy(asked[0]!.name, random) }] : [];
  const shuffled = shuffleWith([...asked, ...decoys], random);
  // Chance may leave them as they were, and nothing to do but tap along. Of two, the order must stay open.
  if (asked.length > 2 && shuffled.every((piece, at) => piece.name === asked[at]!.name))
    shuffled.push(shuffled.shift()!);
  return {
    slots: pieces.map((piece) => ({ ...piece })),
    tiles: shuffled.map(({ name, kind }) => ({ name, kind, isSelected: false })),
  };
}

export const isOpen = (slot: PieceBoard["slots"][number]) => !slot.isSymbol && slot.selectIndex === undefined;
export const isSpelled = (board: PieceBoard) => !board.slots.some(isOpen);

export type TileTap =
  | { result: "placed" | "solved" | "takenBack"; board: PieceBoard }
  /** It doesn't fit; `expected` would have. */
  | { result: "refused"; expected: PieceBoard["slots"][number] }
  | { result: "ignored" };

/** A tap lays a tile into the first open slot, if it fits there, or takes it back. A finished word stays as it is. */
export function tapTile(board: PieceBoard, index: number): TileTap {
  if (isSpelled(board)) return { result: "ignored" };
  const tile = board.tiles[index]!;
  const at = board.slots.findIndex(tile.isSelected ? (slot) => slot.selectIndex === index : isOpen);
  const slot = board.slots[at]!;
  if (!tile.isSelected && slot.name !== tile.name) return { result: "refused", expected: slot };
  const next: PieceBoard = {
    slots: board.slots.with(at, { ...slot, selectIndex: tile.isSelected ? undefined : index }),
    tiles: board.tiles.with(index, { ...tile, isSelected: !tile.isSelected }),
  };
  return { result: tile.isSelected ? "takenBack" : isSpelled(next) ? "solved" : "placed", board: next };
}
