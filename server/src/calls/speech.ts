import type { EvaluationResult } from "@velmo/protocol";
import { desc, inArray, sql } from "drizzle-orm";
import { keepRecording, keptRecording } from "../areas/speech/recordings.ts";
import { words } from "../areas/words/tables.ts";
import type { Queries } from "../database/migrate.ts";
import { Refusal } from "../http/refusal.ts";
import { TooBusy } from "../providers/worker.ts";
import type { Server } from "./shared/server.ts";

export function speechRoutes({ call, providers: { speech } }: Server) {
  call("/kq/seed/word/eval/check", async ({ body }) => {
    speech.prepare();
    return { evalType: body.evalType };
  });

  call("/kq/sent.eval", async ({ db, learner, now, body, request }) => {
    const { refText, pron, accent, keep } = body;
    const sound = Buffer.from(body.audio, "base64");
    if (sound.toString("latin1", 0, 4) !== "RIFF") throw unscored();
    request.spend(sound.length / 1000); // a second of speech takes some thirty milliseconds
    const reading = {
      sound,
      text: refText,
      accent,
      transcriptions: await transcriptionsOf(db, refText, accent, pron),
      keep,
    };
    const { result, recording, address } = await speech.score(learner.id, reading).catch((error: Error) => {
      if (error instanceof Refusal) throw error;
      if (error instanceof TooBusy) throw new Refusal("现在读的人有点多，请稍后再试");
      request.log.warn({ err: error }, "a reading could not be scored");
      throw unscored();
    });
    const heard = keep && recording && isRead(result);
    const kept =
      heard &&
      (await keepRecording(db, { accountId: learner.id, refText, sound: Buffer.from(recording), madeAt: now }));
    return { result, audioUrl: address ?? (kept || "") };
  });

  call("/kq/seed/word/eval/recording", async ({ db, learner, body }) => {
    const sound = await keptRecording(db, learner.id, body.id);
    if (!sound) throw new Refusal("这段录音已经过期，再读一次吧");
    return { audio: sound.toString("base64") };
  });
}

const unscored = () => new Refusal("未能完成评测，请再读一次");

/** Noise or another text never takes the place of an earlier reading. */
export const isRead = ({ overall = 0, message }: EvaluationResult) => overall >= 60 || (overall > 0 && !message);

/** How the app prints the words of a text, so that the scored sounds are the ones that the learner knows. */
export async function transcriptionsOf(db: Queries, text: string, accent: "uk" | "us", pron: string) {
  const spelled =
    text
      .toLowerCase()
      .replaceAll("’", "'")
      .match(/[\p{Script=Latin}']+/gu) ?? [];
  // A phrase is printed as it is said: "such as" has the weak form of "as".
  const said = spelled.length === 1 ? [pron] : pron.trim().split(/\s+/);
  if (pron && said.length === spelled.length) return Object.fromEntries(spelled.map((word, at) => [word, said[at]!]));
  const spellings = [...new Set(spelled)];
  if (!spellings.length) return {};
  const found = await db
    .select({ word: words.word, row: words.row })
    .from(words)
    .where(inArray(sql`lower(${words.word})`, spellings))
    .orderBy(desc(words.taught));
  const transcriptions: Record<string, string> = {};
  for (const { word, row } of found) transcriptions[word.toLowerCase()] ??= row[accent] ?? "";
  return transcriptions;
}
