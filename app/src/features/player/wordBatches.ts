import { shallowReactive } from "vue";
import { ApiError } from "../../core/ApiError";
import { readWord } from "../../study/readWord";
import type { getWordDetailsV2 } from "../../core/calls/words";
import type { PlayedWord } from "./wordSounds";

export const DETAIL_BATCH_SIZE = 80;
const patienceMs = 12_000;

type Records = Awaited<ReturnType<typeof getWordDetailsV2>>["list"];
type Parts = {
  ask: (ids: readonly string[]) => Promise<Records>;
  isReachable: () => Promise<boolean>;
  whenReachable: () => Promise<void>;
  warn: (event: string, position: number, reason: unknown) => void;
};

/** An answer within this time, or else a failure. */
export function withTimeout<T>(asked: Promise<T>, ms: number, message = "operation timeout"): Promise<T> {
  let timer: ReturnType<typeof setTimeout>;
  const late = new Promise<never>((_, refuse) => (timer = setTimeout(() => refuse(new Error(message)), ms)));
  return Promise.race([asked, late]).finally(() => clearTimeout(timer));
}

/**
 * The words of a long list. What is known about them comes eighty at a time, and is kept for where the learner is and
 * a batch on either side.
 */
export function createWordBatches(ids: readonly string[], { ask, isReachable, whenReachable, warn }: Parts) {
  const known = shallowReactive(new Map<string, PlayedWord>());
  /** The server doesn't have them, or can't tell. */
  const unavailable = new Set<string>();
  const pending = new Map<number, Promise<void>>();
  const batchOf = (position: number) => Math.floor(position / DETAIL_BATCH_SIZE);
  const idsOf = (batch: number) => ids.slice(batch * DETAIL_BATCH_SIZE, (batch + 1) * DETAIL_BATCH_SIZE);
  const isSettled = (id: string) => known.has(id) || unavailable.has(id);
  let standsIn = 0;
  /** What is fetched ahead for the ear may lie further on. */
  let wantedIn = 0;

  async function fetchBatch(batch: number) {
    const wanted = idsOf(batch);
    const once = () => withTimeout(ask(wanted), patienceMs, "detail request timeout");
    const records = await once().catch(once);
    for (const [place, record] of records.entries()) {
      const own = String(record.id ?? record.wordId ?? wanted[place]);
      const id = wanted.includes(own) ? own : wanted[place];
      if (id !== undefined && record.word) known.set(id, readWord(record));
    }
    for (const id of wanted) if (!known.has(id)) unavailable.add(id);
    tidy(batch);
  }
  /** One question at a time for each batch, whoever waits for it. */
  function load(batch: number) {
    if (idsOf(batch).every(isSettled)) return Promise.resolve();
    const loading = pending.get(batch) ?? fetchBatch(batch).finally(() => pending.delete(batch));
    pending.set(batch, loading);
    return loading;
  }
  /** What has just come stays for whoever waits for it. */
  function tidy(fresh: number) {
    for (const [position, id] of ids.entries()) {
      const batch = batchOf(position);
      if (Math.abs(batch - standsIn) > 1 && batch !== wantedIn && batch !== fresh) known.delete(id);
    }
  }

  return {
    length: ids.length,
    ids,
    /** For a list that shows it: nothing while it isn't loaded. */
    known: (position: number) => known.get(ids[position]!),
    /** Nothing for a word that can't be had. Without a network it waits for one. */
    async at(position: number): Promise<PlayedWord | undefined> {
      const id = ids[position]!;
      wantedIn = batchOf(position);
      while (!isSettled(id)) {
        try {
          await load(batchOf(position));
        } catch (error) {
          if (error instanceof ApiError && error.isNeedLogin) throw error;
          if (!(await isReachable())) await whenReachable();
          else {
            warn("detail-batch-failed", position, error);
            for (const failed of idsOf(batchOf(position))) if (!known.has(failed)) unavailable.add(failed);
          }
        }
      }
      return known.get(id);
    },
    /** The learner is here now: what lies around is fetched before she needs it. */
    standAt(position: number) {
      standsIn = batchOf(position);
      for (const near of [standsIn + 1, standsIn - 1])
        if (near >= 0 && near * DETAIL_BATCH_SIZE < ids.length)
          load(near).catch((error: unknown) => warn("detail-prefetch-failed", position, error));
    },
    /** She tries again: what failed may come now. */
    forgive: () => unavailable.clear(),
  };
}
export type WordBatches = ReturnType<typeof createWordBatches>;
