import { Refusal } from "./refusal.ts";

const most = 10_000;

/** Ids travel as one text: "12|7", from some pages "12,7". Each counts once. */
export function idsIn(joined: string) {
  const ids = [...new Set(joined.split(/[|,]/).filter(Boolean).map(Number))];
  if (ids.length > most) throw new Refusal("单词太多了，请分几次打开");
  return ids;
}
