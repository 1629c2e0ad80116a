import { expect, test } from "vitest";
import { lookupForms, parseBriefMeanings } from "./lookupWord";

test.each([
  ["<b>Tom’s</b>,", ["tom's", "tom"]],
  ["…well‑known!", ["well-known"]],
  ["— café.", ["caf"]],
  ["'s", ["s"]],
  ["“?”", []],
  ["a < b", ["a"]],
  [undefined, []],
])("%s is looked up as %j", (token, forms) => expect(lookupForms(token)).toEqual(forms));

test("a meaning is a line, whatever form it comes in", () => {
  const trans = JSON.stringify([
    { pos: "n.", meaning: ["雷", "雷声"] },
    { pos: "v.", meaning: "打雷" },
    { pos: "x." },
    "odd",
  ]);
  expect(parseBriefMeanings(trans)).toEqual(["n. 雷 雷声", "v. 打雷", "x."]);
  expect(parseBriefMeanings("{broken")).toEqual([]);
});
