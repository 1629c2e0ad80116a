import { readFile } from "node:fs/promises";
import type { Database } from "../../database/migrate.ts";
import { tellAbout } from "../../providers/eye/eye.ts";
import type { Thing } from "../../providers/eye/things/findThings.ts";
import type { Learner } from "../accounts/learner.ts";
import { analyze, save } from "./photos.ts";

const things: Thing[] = [
  { word: "cup", count: 1, boxes: [[0.29, 0.03, 0.69, 0.7]] },
  { word: "coffee", count: 1, boxes: [[0.4, 0.25, 0.6, 0.45]], isSomewhere: true },
];

/** The learner of `addDemoLearner` has photographed her coffee. The start doesn't wait for an engine to recognise it. */
export async function addDemoPhoto(db: Database, { id }: Learner, now: Date) {
  const image = await readFile(new URL("./demoPhoto.webp", import.meta.url), "base64");
  await db.transaction(async (turn) => {
    const look = async () => tellAbout({ width: 4, height: 3, things }, 0);
    const { draftId } = await analyze(turn, id, image, look, now);
    await save(turn, id, draftId, now);
  });
}
