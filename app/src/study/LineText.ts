import { cutMarks } from "@velmo/rules";
import { computed, defineComponent, h, type VNode } from "vue";
import type { FocusWord } from "../core/focusWords";
import { inScript } from "../platform/script";
import { tokenRuns, type LineMark, type LinePrint, type LineWord, type StandsOut } from "./lineWords";

type Props = {
  text: string;
  words: readonly LineWord[];
  tappable?: boolean;
  standsOut?: StandsOut;
  marks?: readonly LineMark[];
  prints?: readonly LinePrint[];
  picked?: ReadonlySet<number>;
  said?: number;
};
type Part = { text: string; focus?: FocusWord; style?: LinePrint["style"] };
type Piece = { parts: Part[]; place?: number; look?: LineMark["look"]; letters?: number };

/** What is longer may not fit into a line. */
const mostLetters = 24;

/**
 * The text of an `EnglishLine`, running on. What looks like the rest is plain text, so that long pages are quickly drawn.
 * It has no template: that would lay marks of its own around each word, and a page has thousands.
 */
export const LineText = defineComponent(
  (props: Props) => {
    const isEach = computed(() => props.tappable || props.picked !== undefined || props.said !== undefined);
    const pieces = computed(() => piecesOf(props, isEach.value));
    const first = computed(() => props.words.findIndex(({ word }) => word));

    function draw({ parts, place, look, letters }: Piece) {
      const { tappable, picked, said } = props;
      const isWord = place !== undefined;
      const looks = [
        look,
        letters && "long",
        isWord && picked?.has(place) && "picked",
        isWord && place === said && "said",
      ];
      return h(
        "span",
        {
          class: looks.filter(Boolean).join(" ") || undefined,
          style: letters ? { "--letters": letters } : undefined,
          "data-word": place,
          ...(isWord && tappable && { role: "button", tabindex: place === first.value ? 0 : -1 }),
        },
        parts.length === 1 && !parts[0]!.focus && !parts[0]!.style ? inScript(parts[0]!.text) : parts.map(drawPart),
      );
    }
    return () => pieces.value.map((piece) => (typeof piece === "string" ? inScript(piece) : draw(piece)));
  },
  { name: "LineText", props: ["text", "words", "tappable", "standsOut", "marks", "prints", "picked", "said"] },
);

const drawPart = ({ text, focus, style }: Part): VNode | string =>
  focus || style ? h("span", { class: focus, style }, inScript(text)) : inScript(text);

/** `isEach`: something may be done with any word. */
function piecesOf({ text, words, standsOut, marks, prints = [] }: Props, isEach: boolean) {
  /** A stretch of the text, cut where its print changes. */
  function printed(from: number, to: number, focus?: FocusWord): Part[] {
    const inside = prints.filter(({ start, end }) => start < to && end > from);
    if (!inside.length) return [{ text: text.slice(from, to), focus }];
    const edges = inside.flatMap(({ start, end }) => [start, end]).filter((at) => at > from && at < to);
    const cuts = [...new Set([from, ...edges, to])].sort((a, b) => a - b);
    return cuts.slice(1).map((end, at) => ({
      text: text.slice(cuts[at], end),
      focus,
      style: inside.find((print) => print.start <= cuts[at]! && print.end >= end)?.style,
    }));
  }

  /** A word's letters; those of a token that stands out are a part of their own. */
  function partsOf(word: LineWord, from: number, to: number) {
    const parts: Part[] = [];
    let end = from;
    const add = (next: number, focus?: FocusWord) => {
      parts.push(...printed(word.start + end, word.start + next, focus));
      end = next;
    };
    for (const { start, end: next, known } of standsOut ? tokenRuns(word) : []) {
      const focus = standsOut!(known);
      if (!focus) continue;
      if (start > end) add(start);
      add(next, focus);
    }
    if (end < to) add(to);
    return parts;
  }

  const found: (string | Piece)[] = [""];
  const draw = (piece: Piece) => found.push(piece, "");
  const write = (from: number, to: number) => {
    const parts = printed(from, to);
    if (parts.some(({ style }) => style)) draw({ parts });
    else found[found.length - 1] += text.slice(from, to);
  };
  let end = 0;
  for (const [place, word] of words.entries()) {
    const mark = marks?.find((one) => one.start < word.end && one.end > word.start);
    // What is marked as a whole stays so between its words.
    if (mark && mark.start < end) draw({ parts: printed(end, word.start), look: mark.look });
    else write(end, word.start);
    end = word.end;

    const [before, letters, after] = cutMarks(word);
    const parts = letters ? partsOf(word, before.length, before.length + letters.length) : [];
    const isLong = letters.length > mostLetters;
    const isPlain = !isEach && !mark && !isLong && !parts.some(({ focus }) => focus);
    if (isPlain || !letters) write(word.start, word.end);
    else {
      write(word.start, word.start + before.length);
      draw({ parts, place, look: mark?.look, ...(isLong && { letters: letters.length }) });
      write(word.end - after.length, word.end);
    }
  }
  write(end, text.length);
  return found.filter((piece) => piece !== "");
}
