import { readFileSync } from "node:fs";

const linesOf = (name: string) =>
  readFileSync(new URL(`./lists/${name}`, import.meta.url), "utf8")
    .trim()
    .split("\n");

/** What English words for feelings, and deeds that show one, are in Chinese. */
export const feelings = new Map(
  linesOf("feelings.txt").flatMap((line) => {
    const [words, chinese] = line.split(" | ") as [string, string];
    return words.split(" ").map((word) => [word, chinese] as const);
  }),
);

/** Feelings that one may take for each other. The longest words come first, so that "不高兴" isn't "高兴". */
const groups = linesOf("nearFeelings.txt").map((line) => line.split(" "));
const named = new RegExp([...new Set(groups.flat())].sort((a, b) => b.length - a.length).join("|"), "g");

const groupsIn = (chinese: string) =>
  (chinese.match(named) ?? []).map((word) => groups.filter((group) => group.includes(word)));

/** As many signs as a feeling takes. What is longer gives a reason as well, which may be wrong. */
const longest = 9;

/** Whether a short answer names a feeling that is near to his, and no other: "担心" for "着急，也有点难过". */
export function isNearFeeling(said: string, felt: string) {
  const answer = said.toLowerCase().replace(/[a-z]+/g, (word) => feelings.get(word) ?? word);
  if (
    answer.length > longest ||
    /(?:不是|没有?|别|不(?:太|会|怎么)?)(?:很|太|觉得)?$|\bnot\b|n't\b/.test(answer.split(named)[0]!)
  )
    return false;
  const own = groupsIn(felt).flat();
  const hers = groupsIn(answer);
  return hers.length > 0 && hers.every((some) => some.some((group) => own.includes(group)));
}
