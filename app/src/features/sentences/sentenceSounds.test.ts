/*
 * Checks in what order, and after what rests, a sentence's sounds come. `heard` builds the
 * passages from a normalized config, flattens them and writes each piece as its rest in seconds
 * and a name, so each case compares one line of text.
 */
import type { SentenceRecord } from "@velmo/protocol";
import { expect, test, vi } from "vitest";
import { normalizeSentencePlayerConfig, sentencePassages, type SentencePlayerConfig } from "./sentenceSounds";

vi.mock("../../core/calls/speech", () => ({})); // the addresses of speech need no server

const token = (text: string, merge = false) => ({ text, merge }) as SentenceRecord["detail"][number];
const wait: SentenceRecord = {
  id: 1,
  type: 0,
  enContent: "Don't wait!",
  meaning: "别等了！",
  detail: [token("Do"), token("n't", true), token("wait"), token("!", true)],
};

/** What is heard, with the rests in seconds before it. */
async function heard(sentence: SentenceRecord, config: Partial<SentencePlayerConfig>) {
  const wishes = { accent: "uk" as const, chinese: async (text: string) => `cn:${text}`, begins: () => undefined };
  const passages = sentencePassages(sentence, normalizeSentencePlayerConfig(config), wishes);
  const sounds = passages.flatMap(({ pieces }) =>
    pieces.map(async ({ sound, restMs = 0 }) => {
      // A piece may carry a function that fetches its address, an address, or nothing but a rest.
      const address = typeof sound === "function" ? await sound() : (sound ?? "rest");
      const { searchParams: said } = new URL(address, "http://app");
      // Speech is named by its query parameter and a recording by its whole address; an address
      // with `bspc` in it, the closing clip, becomes "|".
      const name = said.get("word") ?? said.get("sentence") ?? address.replace(/^.*bspc.*$/, "|");
      return `${restMs / 1000} ${name}`;
    }),
  );
  return (await Promise.all(sounds)).join(", ");
}

// In the second case the list interval of 5000 ms comes once, after both readings, while the 1000
// ms stand before each single word.
test.each([
  ["as it is set at first", wait, {}, "0.5 Don't wait!, 2 rest, 0 |"],
  [
    "word by word and in Chinese, twice",
    wait,
    { playWord: true, playCn: true, playTimes: 2, senIntervalTime: 5000, wordIntervalTime: 1000 },
    `${"0.5 Don't wait!, 1 don't, 1 wait, 0.5 Don't wait!, 0.5 cn:别等了！, ".repeat(2)}5 rest, 0 |`,
  ],
  ["a recording of the book counts more", { ...wait, url: "/book.mp3" }, {}, "0.5 /book.mp3, 2 rest, 0 |"],
  ["nothing to say", { ...wait, enContent: " ", meaning: "", detail: [] }, { playCn: true }, "2 rest, 0 |"],
  ["both switched off reads the English", wait, { playSentence: false }, "0.5 Don't wait!, 2 rest, 0 |"],
])("%s", async (_, sentence, config, sounds) => {
  expect(await heard(sentence, config)).toBe(sounds);
});
