import { simplified } from "../words/simplified.ts";

/**
 * What a text is found by: its English words, and of its Chinese each character and each pair of neighbours, since
 * nobody writes where a Chinese word ends. Traditional characters count as simplified ones.
 */
export async function searchTerms(text: string) {
  const { words, chinese } = await partsOf(text);
  const terms = new Set(words);
  for (const run of chinese) {
    for (const character of run) terms.add(character);
    for (const pair of pairsOf(run)) terms.add(pair);
  }
  return [...terms];
}

/**
 * What somebody looks for who typed this: each word, and for each run of Chinese its pairs of characters, or the one that
 * stands alone.
 */
export async function typedTerms(typed: string) {
  const { words, chinese } = await partsOf(typed);
  const runs = chinese.map((run) => ({ text: run.join(""), pairs: run.length > 1 ? pairsOf(run) : run }));
  return { words: [...new Set(words)], runs };
}

async function partsOf(text: string) {
  const plain = (await simplified(text)).normalize("NFKD").replace(/\p{M}/gu, "").replaceAll("’", "'").toLowerCase();
  return {
    words: (plain.match(/[a-z0-9]+(?:'[a-z]+)*/g) ?? []).map((word) => word.replace(/'s$/, "")),
    chinese: (plain.match(/\p{Script=Han}+/gu) ?? []).map((run) => [...run]),
  };
}

const pairsOf = (run: string[]) => run.slice(1).map((character, at) => run[at]! + character);
