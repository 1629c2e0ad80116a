/*
 * Checks how word lists from an address are cleaned and how a game's address is built from them.
 */
import { expect, test } from "vitest";
import { buildWordGameUrl, sanitizeGameOptions } from "./launch";

// "12%257C34" takes two rounds: first "12%7C34", then "12|34". A broken escape stays as it is and
// drops out as no number.
test.each([
  ["encoded twice", "12%257C34", "12|34"],
  ["with what is no word", "12| 0 |abc|2147483648|7", "12|7"],
  ["a word twice", "5|5", "5|5"],
  ["an escape that means nothing", "5|%E4%B8|6", "5|6"],
  ["no words", undefined, ""],
])("a list %s", (_, wordIds, clean) => expect(sanitizeGameOptions({ wordIds }).wordIds).toBe(clean));

test("a game gets the words, their beginning and nothing else", () => {
  const options = { wordIds: "5|6", index: "3", resume: "0:5|6", from: "2" };
  expect(buildWordGameUrl("classic", options)).toBe("/pagesB/ipa_home/wordsPractice/Xiaoxiaole?wordIds=5%7C6&index=3");
  expect(buildWordGameUrl("battle", options)).toBe("");
});
