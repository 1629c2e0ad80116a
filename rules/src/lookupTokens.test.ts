/*
 * Checks tokens written as "shown|looked up".
 */
import { expect, test } from "vitest";
import { splitLookupTokens } from "./lookupTokens.ts";

// Marks alone still make a token, with nothing to look up; an empty sentence makes none.
test.each([
  ["( Hello , world! )", ["(Hello,|Hello", "world!)|world"]],
  ["I don't know.", ["I|I", "don't|don't", "know.|know"]],
  ["……", ["……|"]],
  ["", []],
])("%s", (sentence, expected) =>
  expect(splitLookupTokens(sentence).map((token) => `${token.displayText}|${token.lookupText}`)).toEqual(expected),
);
