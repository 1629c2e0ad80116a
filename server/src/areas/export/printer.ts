import type { SentenceExportBody, WordExportBody, WordExportRow } from "@velmo/protocol";
import { Refusal } from "../../http/refusal.ts";
import { openWorker, TookTooLong, TooBusy } from "../../providers/worker.ts";

export type PrintJob = { rows: WordExportRow[]; request: WordExportBody } | { sentences: SentenceExportBody };
export type Printed = { file: Uint8Array } | { refusal: string };

export const rowsOf = (job: PrintJob) => ("rows" in job ? job.rows : job.sentences.sentenceList);

const aUnit = 100;

/** Laying out a book takes seconds, and nobody's answer shall wait for it: a thread of its own does it, and keeps its fonts. */
export function openPrinter() {
  const thread = openWorker<PrintJob, Printed>(new URL("./printThread.ts", import.meta.url), 20, { threads: 2 });
  return {
    /** A unit is laid out at once; a whole book takes its time, and leaves a thread to the units. */
    async print(job: PrintJob, from: string) {
      const printed = await thread.ask(job, { from, quick: rowsOf(job).length <= aUnit }).catch((error: Error) => {
        if (error instanceof TooBusy) throw new Refusal("导出的人有点多，请稍后再试");
        throw error instanceof TookTooLong ? new Refusal("内容太多，请按单元导出") : error;
      });
      if ("refusal" in printed) throw new Refusal(printed.refusal);
      return Buffer.from(printed.file);
    },
    stop: thread.stop,
  };
}
