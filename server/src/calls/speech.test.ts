import { readFileSync } from "node:fs";
import { expect, test as plain } from "vitest";
import { recordings } from "../areas/speech/tables.ts";
import { transcriptionsOf } from "./speech.ts";
import { test } from "../testHouse.ts";
import { tidy } from "../tidy.ts";

const recorded = (name: string) =>
  readFileSync(new URL(`../providers/speech/fixtures/${name}.wav`, import.meta.url), "base64");
const asked = { refText: "All circuits are busy now.", pron: "", accent: "uk" } as const;

plain.each([
  ["a word as its page prints it", "record", "ˈrekɔːd", { record: "ˈrekɔːd" }],
  ["a phrase as it is said", "used to", "ˈjuːst tə", { used: "ˈjuːst", to: "tə" }],
])("%s is judged so", async (_, text, printed, known) =>
  expect(await transcriptionsOf(undefined as never, text, "uk", printed)).toEqual(known),
);

test("a reading is scored word by word; its recording stays only where a page wants it, and only for who spoke", async ({
  house,
  db,
}) => {
  const [ann, bob] = [await house.learner(), await house.learner()];
  const audio = recorded("native-busy");

  const once = await ann.ask("/kq/sent.eval", { ...asked, audio });
  expect(once.result.overall).toBeGreaterThan(80);
  expect(once.result.words!.map(({ phonics }) => phonics.map(({ spell }) => spell).join(""))).toEqual(
    "All circuits are busy now".split(" "),
  );
  expect([once.audioUrl, await db.$count(recordings)]).toEqual(["", 0]);

  const later = () => (house.now = new Date(house.now.getTime() + 60_000));
  const first = await ann.ask("/kq/sent.eval", { ...asked, audio, keep: true });
  later();
  const { audioUrl: id } = await ann.ask("/kq/sent.eval", { ...asked, audio, keep: true });
  expect((await ann.ask("/kq/seed/word/eval/recording", { id })).audio.length).toBeGreaterThan(5000);
  expect((await bob.send("/kq/seed/word/eval/recording", { id })).status).toBe(4000);
  // The newest reading of a text stays, and the one before, to which a phone may still point.
  expect((await ann.send("/kq/seed/word/eval/recording", { id: first.audioUrl })).status).toBe(1001);
  later();
  await ann.ask("/kq/sent.eval", { ...asked, audio, keep: true });
  expect((await ann.send("/kq/seed/word/eval/recording", { id: first.audioUrl })).status).toBe(4000);
  expect(await db.$count(recordings)).toBe(2);
  await tidy(db, new Date(house.now.getTime() + 31 * 86_400_000));
  expect(await db.$count(recordings)).toBe(0);
});

test("what isn't a recording is refused with a sentence", async ({ house }) => {
  const ann = await house.learner();
  const reply = await ann.send("/kq/sent.eval", { ...asked, audio: "bm90aGluZw==" });
  expect(reply).toMatchObject({ status: 4000, message: "未能完成评测，请再读一次" });
});
