import type { Accent } from "../../study/accent";
import type { Word } from "../../study/readWord";
import { syllableKind, type PartKind } from "../../ui/wordColours";
import { soundParts, syllableParts } from "../words";

/** 1: by syllables, 2: by sounds. The pages of a list hand the number on to the printed list. */
export type SplitType = 1 | 2;
export type WordPiece = { text: string; kind?: PartKind };
export type RowPieces = { spelling: WordPiece[]; phonetic: WordPiece[]; hasSyllables: boolean };

/** A word and its phonetic in the colours of its syllables or sounds. Every letter is there, also one that has no sound. */
export function buildWordPieces(word: Word, splitType: SplitType, accent: Accent): RowPieces {
  const phonetic = accent === "uk" ? word.uk || word.us : word.us || word.uk;
  if (splitType === 2) {
    const parts = soundParts(word, accent);
    if (!parts.length) return { spelling: [{ text: word.word }], phonetic: whole(phonetic), hasSyllables: false };
    return {
      spelling: joined(
        [...word.word].map((text, place) => ({ text, kind: parts.find((part) => part.places.includes(place))?.kind })),
      ),
      phonetic: parts.map(({ ipa, kind }) => ({ text: ipa, kind })).filter(({ text }) => text),
      hasSyllables: false,
    };
  }
  const syllables = syllableParts(word, accent);
  if (syllables.length) {
    return {
      spelling: syllables.map(({ letters, kind }) => ({ text: letters, kind })),
      phonetic: syllables.map(({ ipa, kind }) => ({ text: ipa, kind })),
      hasSyllables: true,
    };
  }
  // A phrase changes its colour from word to word.
  return { spelling: byWords(word.word), phonetic: byWords(phonetic), hasSyllables: false };
}

const whole = (text: string): WordPiece[] => (text ? [{ text }] : []);
const byWords = (text: string): WordPiece[] =>
  text
    .split(" ")
    .filter(Boolean)
    .map((part, index, all) => ({ text: index < all.length - 1 ? `${part} ` : part, kind: syllableKind(index) }));

function joined(letters: WordPiece[]): WordPiece[] {
  const pieces: WordPiece[] = [];
  for (const { text, kind } of letters) {
    const last = pieces.at(-1);
    if (last && last.kind === kind) last.text += text;
    else pieces.push({ text, kind });
  }
  return pieces;
}
