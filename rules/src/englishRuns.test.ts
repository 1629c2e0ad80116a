/*
 * Checks how a mixed text is cut, with the English words in brackets.
 */
import { expect, test } from "vitest";
import { englishRuns } from "./englishRuns.ts";

/** English words in brackets. */
const marked = (text: string) =>
  englishRuns(text)
    .map(({ run, words }) => words?.map(({ gap, word }) => `${gap}[${word}]`).join("") ?? run)
    .join("");

// The "!" vanishes because it belongs to the English run, of which marked prints only gaps and
// bare words.
test.each([
  ["记住 take care，别忘了 don’t!", "记住 [take] [care]，别忘了 [don't]"],
  ["The 3rd time 是第三次。", "[The] [3rd] [time] 是第三次。"],
  ["读作 /ˈæpl/，词尾是 -ly", "读作 /ˈæpl/，词尾是 -[ly]"],
  ["只有中文。", "只有中文。"],
])("%s", (text, expected) => expect(marked(text)).toBe(expected));
