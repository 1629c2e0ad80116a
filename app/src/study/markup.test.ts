import { expect, test } from "vitest";
import { lineOfMarkup } from "./markup";

test.each([
  ["I read a <b>book</b>.", "I read a book.", ["book"]],
  ["We <b>look after</b> him.", "We look after him.", ["look after"]],
  ['A <i class="new word">red <b>fox</b> runs</i><br>away', "A red fox runs\naway", ["fox", "red fox runs"]],
  ["3 < 5 it says", "3 < 5 it says", []],
  ["An</b> open <b>end", "An open end", []],
])("%s", (sentence, text, marked) => {
  const { english, marks } = lineOfMarkup(sentence);
  expect(english).toBe(text);
  expect(marks.map(({ start, end }) => english.slice(start, end))).toEqual(marked);
});
