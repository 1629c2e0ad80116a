import { parentPort } from "node:worker_threads";
import { Refusal } from "../../http/refusal.ts";
import { buildWordListPdf } from "./layouts.ts";
import { buildSentencePdf } from "./sentences.ts";
import type { Printed, PrintJob } from "./printer.ts";

// Reads the fonts, which takes longer than a list, before anybody waits for one.
const word = { letters: [{ letter: "a", color: "" }], phonetics: [{ phonetic: "ə", color: "" }] };
const sample = { ...word, translates: { translate: "一" }, jiyi: "", enSentence: "", cnSentence: "" };
await buildWordListPdf([sample], { columnType: 1, detailType: "123" });

parentPort!.on("message", async ({ id, ...job }: PrintJob & { id: number }) => {
  const answer = await print(job).catch((error: Error) => ({ error: error.message }));
  parentPort!.postMessage({ id, ...answer });
});

async function print(job: PrintJob): Promise<Printed> {
  try {
    return {
      file: await ("sentences" in job ? buildSentencePdf(job.sentences) : buildWordListPdf(job.rows, job.request)),
    };
  } catch (error) {
    if (error instanceof Refusal) return { refusal: error.message };
    throw error;
  }
}
