import { readStored, removeStored, storedKeys, writeStored } from "../platform/storage";

const stored = "handedWords:";
const listsKept = 8;
/** Browsers and servers cut longer addresses. */
const mostInAddress = 100;

type Handed = { wordIds: string } | { wordsKey: string };

/** The words that the next page is to work with, as a part of its query. A long list travels in the browser's store. */
export function handOverWords(ids: readonly number[]): Handed {
  const inAddress = { wordIds: ids.join("|") };
  if (ids.length <= mostInAddress) return inAddress;
  for (const old of storedKeys(stored)
    .sort()
    .slice(0, 1 - listsKept))
    removeStored(old);
  const wordsKey = String(Date.now());
  return writeStored(stored + wordsKey, ids) ? { wordsKey } : inAddress;
}

/** The words that the page before has handed over, each once and in its order; none when there are none. */
export function handedWords({ wordIds = "", wordsKey }: { wordIds?: string; wordsKey?: string }): number[] {
  const handed = wordsKey ? readStored(stored + wordsKey) : wordIds.split("|");
  const ids = Array.isArray(handed) ? handed.map(Number) : [];
  return [...new Set(ids)].filter((id) => Number.isSafeInteger(id) && id > 0);
}
