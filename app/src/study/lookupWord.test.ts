import { expect, test } from "vitest";
import { lookupForms, meaningsInText, parseBriefMeanings, type WordInText } from "./lookupWord";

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

const left = ["adj. 左边的", "adv. 向左", "n. 左边", "v. （leave）离开；留下"];
test.each<[string, string[], WordInText, string[]]>([
  ["as the sentence uses it", left, { lemma: "leave", pos: "VERB" }, ["v. （leave）离开；留下"]],
  ["the same spelling elsewhere", left, { lemma: "left", pos: "ADV" }, ["adv. 向左"]],
  [
    "as the author explains it",
    ["n. 胶水", "v. 粘"],
    { explained: { lemma: "glue", meaningZh: "用胶粘；粘" } },
    ["v. 粘"],
  ],
  ["what no dictionary says", ["n. 银"], { explained: { lemma: "Silver", meaningZh: "西尔弗" } }, ["西尔弗", "n. 银"]],
  ["as the dictionary has it, where nobody knows", left, {}, left],
  ["a noun, no number", ["num. 第二", "n. 秒；片刻"], { pos: "NOUN" }, ["n. 秒；片刻"]],
  ["hers before her", ["pron. 她", "det. 她的"], { pos: "DET" }, ["det. 她的"]],
  ["a verb that helps", ["v. 有；吃", "aux. 已经"], { pos: "AUX", dep: "aux" }, ["aux. 已经"]],
  ["the same verb by itself", ["aux. 已经", "v. 有；吃"], { pos: "AUX", dep: "root" }, ["v. 有；吃"]],
  [
    "a later sense of its line",
    ["v. 计时", "n. 时间；次；时代"],
    { pos: "NOUN", explained: { lemma: "times", meaningZh: "次" } },
    ["n. 次；时间；时代", "v. 计时"],
  ],
])("the first meaning is the one that fits: %s", (_, lines, inText, first) => {
  expect(meaningsInText(lines, inText).slice(0, first.length)).toEqual(first);
});
