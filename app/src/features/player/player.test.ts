/*
 * Checks the word player's settings, start, sound order and batched loading of words. The readers
 * get their records from a stubbed `localStorage`, which each test fills first and which is taken
 * away afterwards. For the loading, `words` joins real batches to a small server whose failures
 * and network a test can switch, and which notes every request as its first and last id.
 */
import { afterEach, expect, test, vi } from "vitest";
import { normalizePlayerConfig, readPlayerConfig } from "./playerConfig";
import { readPlayerStart } from "./playerStart";
import { buildPronunciationSequence, letterAudiosOf, LETTER_NAME_AUDIO } from "./pronunciation";
import { createWordBatches } from "./wordBatches";

afterEach(() => vi.unstubAllGlobals());
/**
 * A key without a value gives the text "null", which parses to null like an empty record.
 */
const stored = (values: Record<string, unknown>) =>
  vi.stubGlobal("localStorage", { getItem: (key: string) => JSON.stringify(values[key] ?? null) });

// `playZimu` is rewritten from the mode: in the second row true becomes false, since phonics wins.
test.each([
  ["an old record for the letters", { playZimu: true }, "letters"],
  ["a mode counts more than the old field", { playZimu: true, pronunciationMode: "phonics" }, "phonics"],
  ["an unknown mode", { pronunciationMode: "sung" }, "split"],
])("%s", (_, record, mode) => {
  expect(normalizePlayerConfig(record as object)).toEqual({ pronunciationMode: mode, playZimu: mode === "letters" });
});

// A speed below 50 falls back to 100, so 0 does too; what a record lacks comes from the defaults.
test.each([
  [undefined, 100, 1000],
  [{ playSpeed: 0, intervalTime: 8000 }, 100, 8000],
  [{ playSpeed: 150 }, 150, 1000],
])("settings %j", (record, speed, interval) => {
  stored({ playerConfig: record });
  expect(readPlayerConfig()).toMatchObject({ playSpeed: speed, intervalTime: interval, playTimes: 1 });
});

// The index is the query's even when the queue has one. An empty array in the queue still replaces
// the query's words, while an empty book number leaves the query's in place. Without `source` the
// queue isn't looked at.
test.each([
  [{ source: "queue", index: "1" }, { wordIds: [5, 6], index: 0, bookId: "9" }, ["5", "6"], 1, "9"],
  [{ source: "queue", bookId: "2" }, { wordIds: "5|6", bookId: "" }, ["5", "6"], 0, "2"],
  [{ source: "queue", bookId: "2", wordIds: "7" }, { wordIds: [] }, [], 0, "2"],
  [{ source: "queue", wordIds: "7|8", index: "x" }, {}, ["7", "8"], 0, ""],
  [{ wordIds: "7" }, { wordIds: [5] }, ["7"], 0, ""],
])("%j with %j", (query, wordPlayerQueue, ids, index, bookId) => {
  stored({ wordPlayerQueue });
  expect(readPlayerStart(query)).toMatchObject({ ids, index, bookId });
});

const said = (items: { sound: string }[]) => items.map(({ sound }) => sound).join(" ");
/**
 * The silent segment in the middle is skipped but keeps its place, so "ed" has index 2, not 1.
 */
const phonicsSegments = [{ soundAudio: "r" }, { soundAudio: "" }, { soundAudio: "ed" }];
test.each([
  ["split", { splitAudio: "red-split" }, "red-split"],
  ["split", {}, "red"],
  ["phonics", { phonicsAvailable: true, phonicsSegments }, "r ed red"],
  ["phonics", { phonicsSegments }, "red"],
  ["letters", { letterAudios: [{ sound: "R" }, {}, { sound: "E" }] }, "red R E red"],
] as const)("%s: %j", (mode, sounds, heard) => {
  expect(said(buildPronunciationSequence({ mode, wordAudio: "red", ...sounds }))).toBe(heard);
});
test("a hyphen has no name, and a sound knows its place in the word", () => {
  expect(letterAudiosOf("T-shirt").map(({ sound }) => sound)).toEqual(
    [..."tshirt"].map((one) => LETTER_NAME_AUDIO[one]),
  );
  // Without `wordAudio` no whole word follows, so the last item is the last sound.
  const last = buildPronunciationSequence({ mode: "phonics", phonicsAvailable: true, phonicsSegments }).at(-1);
  expect(last).toMatchObject({ kind: "phonics", phonicsIndex: 2 });
});

/** A server that knows all words but `missing`. */
function words(count: number, missing: number[] = []) {
  const asked: string[] = [];
  const state = { fails: false, online: true, back: () => undefined as unknown };
  const batches = createWordBatches(
    Array.from({ length: count }, (_, id) => String(id)),
    {
      async ask(ids) {
        asked.push(`${ids[0]}-${ids.at(-1)}`);
        if (state.fails || !state.online) throw new Error("no answer");
        return ids
          .map(Number)
          .filter((id) => !missing.includes(id))
          .map((id) => ({ id, word: `word ${id}` }) as never);
      },
      isReachable: async () => state.online,
      whenReachable: () => new Promise<void>((resolve) => (state.back = resolve)),
      warn: () => undefined,
    },
  );
  return { batches, asked, state };
}

test("a long list comes eighty words at a time, and only what is near stays", async () => {
  const { batches, asked } = words(300);
  // 170 and 171 both lie in the batch 160-239, and asking for them together makes one request.
  const both = await Promise.all([batches.at(170), batches.at(171)]);
  expect(both.map((word) => word?.word)).toEqual(["word 170", "word 171"]);
  batches.standAt(170);
  await batches.at(100);
  await batches.at(250);
  expect(asked).toEqual(["160-239", "240-299", "80-159"]);
  // Once she stands at the end and another batch has come, the words around 100 are dropped and
  // those around her stay.
  batches.standAt(299);
  await batches.at(0);
  expect([batches.known(100), batches.known(299)?.word]).toEqual([undefined, "word 299"]);
});

test("a word that the server lacks is passed over; without a network the list waits", async () => {
  const { batches, asked, state } = words(3, [1]);
  state.online = false;
  const waiting = batches.at(0);
  // Gives the failed request time to reach `whenReachable`, which sets `state.back`; called
  // earlier, it would wake nobody.
  await new Promise((resolve) => setTimeout(resolve));
  state.online = true;
  state.back();
  expect((await waiting)?.word).toBe("word 0");
  // Three requests in all: one offline, one when the network is back, and one more because word 1
  // was missing.
  expect(await batches.at(1)).toBeUndefined();
  expect(asked).toHaveLength(3); // each failure is tried once more
});

test("what a server can't tell now may come when she tries again", async () => {
  const { batches, state } = words(3);
  state.fails = true;
  expect(await batches.at(0)).toBeUndefined();
  state.fails = false;
  // The server answers again, but the failure is remembered until `forgive` clears it.
  expect(await batches.at(0)).toBeUndefined();
  batches.forgive();
  expect((await batches.at(0))?.word).toBe("word 0");
});
