import { readFileSync } from "node:fs";
import { createServer } from "node:http";
import type { AddressInfo } from "node:net";
import sharp from "sharp";
import { expect, vi } from "vitest";
import { House, test } from "../../testHouse.ts";
import { tidy } from "../../tidy.ts";
import { photoScenes } from "./tables.ts";

const fixture = (name: string) => readFileSync(new URL(`../../providers/eye/fixtures/${name}.webp`, import.meta.url));
/** As a phone takes it, with the place where she lives. */
const taken = async (name: string) => {
  const exif = { IFD3: { GPSLatitude: "31/1 13/1 0/1", GPSLongitude: "121/1 28/1 0/1" } };
  return (await sharp(fixture(name)).withExif(exif).jpeg().toBuffer()).toString("base64");
};

test("a photo is named, told about, kept with its scene for its owner alone, and gone with it", async ({ house }) => {
  const [ann, bob] = [await house.learner(), await house.learner()];
  const list = async () => (await ann.ask("/kq/seed/image/word/list/v2", {})).images;
  const image = `data:image/jpeg;base64,${await taken("cat")}`;
  const draft = await ann.ask("/kq/seed/image/word/scene/analyze", { image });
  expect(draft).toMatchObject({ status: "COMPLETE", objects: [{ word: "cat", trans: "猫" }] });
  expect(draft.passage!.en).toContain("cat");
  expect(draft.dialogues.length).toBeGreaterThan(1);
  expect(await list()).toEqual([]);

  const draftId = draft.draftId!;
  const again = await ann.ask("/kq/seed/image/word/scene/retry", { draftId, retryBlock: "passage" });
  expect(again).toMatchObject({ draftId, objects: draft.objects, dialogues: draft.dialogues });
  expect(again.passage!.en).not.toBe(draft.passage!.en);
  expect((await bob.send("/kq/seed/image/word/scene/save", { draftId })).status).toBe(4000);
  const { id } = await ann.ask("/kq/seed/image/word/scene/save", { draftId });
  expect(await ann.ask("/kq/seed/image/word/scene/save", { draftId })).toEqual({ id });
  await ann.ask("/kq/seed/image/word/scene/discard", { draftId }); // too late
  expect(await list()).toMatchObject([{ dateTag: "今天", images: [{ id, detail: { passage: again.passage } }] }]);

  const { pic } = await ann.ask("/kq/seed/image/word/photo", { id });
  const kept = await sharp(Buffer.from(pic.split(",")[1]!, "base64")).metadata();
  expect(kept.width).toBeGreaterThan(100);
  expect(kept.exif).toBeUndefined();
  await bob.ask("/kq/seed/image/word/remove", { id });
  expect((await bob.send("/kq/seed/image/word/photo", { id })).status).toBe(4000);
  await ann.ask("/kq/seed/image/word/remove", { id });
  expect(await list()).toEqual([]);
  expect((await ann.send("/kq/seed/image/word/photo", { id })).status).toBe(4000);

  // What she doesn't save isn't kept: gone when she says so, or on the next day.
  const drafts = [
    await ann.ask("/kq/seed/image/word/scene/analyze", { image }),
    await ann.ask("/kq/seed/image/word/scene/analyze", { image }),
  ];
  await ann.ask("/kq/seed/image/word/scene/discard", { draftId: drafts[0]!.draftId! });
  expect(await house.db.$count(photoScenes)).toBe(1);
  await tidy(house.db, new Date(house.now.getTime() + 2 * 86_400_000));
  expect(await house.db.$count(photoScenes)).toBe(0);
});

test("where nothing is sure, nothing is claimed; what is no photo is refused", async ({ house }) => {
  const ann = await house.learner();
  const wall = await sharp({ create: { width: 600, height: 800, channels: 3, background: "#d8d8d8" } })
    .jpeg()
    .toBuffer();
  const analyze = (image: string) => ann.send("/kq/seed/image/word/scene/analyze", { image });
  expect((await analyze(wall.toString("base64"))).message).toContain("没认出照片里的东西");
  expect((await analyze("bm8gcGhvdG8=")).message).toContain("图片打不开");
});

test("an outside model may see more; what it leaves out can be asked for again, and nonsense isn't shown", async ({
  db,
}) => {
  const told = { word: "whisker", trans: "胡须", us: "", uk: "", x: 0, y: 0, width: 1, height: 1, colorKey: "other" };
  let answer: object = { title: "猫的脸", objects: [told] };
  const model = createServer((_, reply) =>
    reply.end(JSON.stringify({ choices: [{ message: { content: JSON.stringify(answer) } }] })),
  ).listen(0, "127.0.0.1");
  await new Promise((resolve) => model.once("listening", resolve));
  const { port } = model.address() as AddressInfo;
  const house = await House.open(db, { VISION_MODEL_URL: `http://127.0.0.1:${port}` });
  const ann = await house.learner();
  const analyze = async () => ann.ask("/kq/seed/image/word/scene/analyze", { image: await taken("cat") });
  expect(await analyze()).toMatchObject({
    objects: [told],
    status: "PARTIAL",
    retryableBlocks: ["passage", "dialogue"],
  });
  answer = { objects: "a cat" };
  const log = vi.spyOn(console, "error").mockImplementation(() => {});
  expect(await analyze()).toMatchObject({ objects: [{ word: "cat" }], status: "COMPLETE" });
  log.mockRestore();
  model.close();
  await house.http.close();
});
