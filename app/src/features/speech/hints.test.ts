import { expect, test } from "vitest";
import { hintText, maskedWords, type HintStep } from "./hints";

const masked = (sentence: string, step: HintStep) =>
  maskedWords(sentence, hintText(sentence, step))
    .map(({ word, shown, before, after }) => `${before}${word && "_"}${shown}${after}`)
    .join(" ");

test.each<[string, string, HintStep, string]>([
  ["nothing is told at first, but where a sentence breaks", "Hello, Amy!", 0, "_, _!"],
  ["then the first letter", "Hello, Amy!", 1, "_H, _!"],
  ["then the first word", "<b>Don’t</b> go.", 2, "_Don’t _."],
  ["a number isn't the first word", "3 cats - two dogs", 2, "_ _cats - _ _"],
])("%s", (_, sentence, step, shown) => expect(masked(sentence, step)).toBe(shown));
