import { computed, ref } from "vue";
import { viewport } from "../../../platform/viewport";

/** In px. */
export type Box = { width: number; height: number };

const fonts = { en: '"Source Serif 4", Georgia, serif', cn: "system-ui, sans-serif" };
type Language = keyof typeof fonts;

const lengths = new Map<string, number>();
let pen: CanvasRenderingContext2D | undefined;
/** Other letters are measured anew once the printed ones are there. */
const arrived = ref(false);

/** How long a text is at a font size of 1. */
function lengthOf(text: string, language: Language) {
  const key = language + text;
  const known = lengths.get(key);
  if (known !== undefined) return known;
  if (!pen) {
    pen = document.createElement("canvas").getContext("2d")!;
    void document.fonts.load(`700 16px ${fonts.en}`).then(() => {
      lengths.clear();
      arrived.value = true;
    });
  }
  pen.font = `700 100px ${fonts[language]}`;
  const length = pen.measureText(text).width / 100;
  lengths.set(key, length);
  return length;
}

/** Pieces that a line may end with: syllables and words in English, characters in Chinese, marks never alone. */
function piecesOf(text: string, language: Language) {
  return text.match(language === "en" ? /[^\u00ad\s-]+[\u00ad\s-]*/g : /[（“]*([\w.]+|\S)[；，。、）”…：]*\s*/gu) ?? [];
}

function linesOf(pieces: readonly string[], width: number, language: Language) {
  let [lines, filled] = [1, 0];
  for (const piece of pieces) {
    const length = lengthOf(piece.trimEnd(), language);
    const hyphen = piece.endsWith("\u00ad") ? lengthOf("-", language) : 0;
    if (length + hyphen > width) return Infinity;
    if (filled + length + hyphen > width) [lines, filled] = [lines + 1, 0];
    filled += length + (piece.endsWith(" ") ? lengthOf(" ", language) : 0);
  }
  return lines;
}

const lineHeight = 1.25;

/** The largest font, up to `most` px, in which a text fits without being cut within a syllable. */
export function fittingFont(text: string, box: Box, most: number, language: Language = "en"): number {
  void arrived.value;
  const pieces = piecesOf(text, language);
  const longest = Math.max(0, ...pieces.map((piece) => lengthOf(piece.trimEnd(), language)));
  let size = Math.min(most, (0.97 * box.width) / longest, box.height / lineHeight);
  while (size > 6 && linesOf(pieces, (0.97 * box.width) / size, language) * size * lineHeight > box.height)
    size *= 0.96;
  return size;
}

/**
 * A word that may break between its syllables: "light‧house" as the dictionary cuts it. Where it cuts nothing, a long
 * one breaks before a consonant that begins another syllable.
 */
export function hyphenated(word: string, splitWord = "") {
  const split = splitWord.replaceAll("‧", "\u00ad").replace(/([-'])\u00ad/g, "$1");
  if (split.includes("\u00ad") && split.replaceAll("\u00ad", "") === word) return split;
  return word.replace(/[a-z]{7,}/gi, (long) =>
    long.replace(/([aeiouy][^aeiouy]*?)(?=[^aeiouy][aeiouy])/gi, "$1\u00ad"),
  );
}

/** In px. Where the style says how large a text is, this is only where the search for what fits begins. */
export const largestFont = 64;

/** A reader's own text size, in px. The browser computes all styles for it: not while somebody plays. */
export const letterSize = () => parseFloat(getComputedStyle(document.documentElement).fontSize) || 16;

/** The least room that a card has in a table across the page, `rows` being the least height of its rows. */
export const useCardBox = (columns: () => number, rows: () => number) =>
  computed<Box>(() => {
    const margin = viewport.width >= 728 && viewport.height >= 728 ? 24 : 16;
    return { width: (viewport.width - 2 * margin + 12) / columns() - 12, height: rows() };
  });
