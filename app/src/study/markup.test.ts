import { expect, test } from "vitest";
import { markedWords } from "./markup";

test.each([
  ["I read a <b>book</b>.", ["I", "read", "a", "<b>book</b>."]],
  ["We <b>look after</b> him.", ["We", "<b>look", "<b>after</b>", "him."]],
  [
    'A <i class="new word">red <b>fox</b> runs</i><br>away',
    ["A", '<i class="new word">red', '<i class="new word"><b>fox</b>', '<i class="new word">runs</i><br>away'],
  ],
  ["3 < 5 it says", ["3", "<", "5", "it", "says"]],
])("%s", (sentence, words) => expect(markedWords(sentence)).toEqual(words));
