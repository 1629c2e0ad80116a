import { printedWords } from "@velmo/rules";
import { expect, test } from "vitest";
import { curly, partsOf, tokenRuns } from "./lineWords";

test.each([
  [`"Don't," he said, "tell 'em."`, "“Don’t,” he said, “tell ’em.”"],
  [`"'Tis Tom's," said Ann. "'Go!' he cried."`, "“’Tis Tom’s,” said Ann. “‘Go!’ he cried.”"],
  [`"But I-" ("no")--"yes!"`, "“But I-” (“no”)--“yes!”"],
  ["the dogs' home in the '90s", "the dogs’ home in the ’90s"],
])("%s is printed with curly marks", (typed, printed) => expect(curly(typed)).toBe(printed));

test("a word is cut where its tokens meet, and keeps its marks", () => {
  const tokens = ["“", "Do", "n't", "!", "”"].map((text) => ({ text }));
  const [word] = printedWords("“Don’t!”", tokens);
  expect(partsOf(word!.text, tokenRuns(word!)).map(({ before, text, after }) => [before, text, after])).toEqual([
    ["“", "Do", ""],
    ["", "n’t", "!”"],
  ]);
});
