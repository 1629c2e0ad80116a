import type { WordExportBody, WordExportRow } from "@velmo/protocol";
import { Refusal } from "../../http/refusal.ts";
import { openWorker, TooBusy } from "../../providers/worker.ts";

export type PrintJob = { rows: WordExportRow[]; request: WordExportBody };
export type Printed = { file: Uint8Array } | { refusal: string };

/** Laying out a book takes seconds, and nobody's answer shall wait for it: a thread of its own does it, and keeps its fonts. */
export function openPrinter() {
  const thread = openWorker<PrintJob, Printed>(new URL("./printThread.ts", import.meta.url), 20);
  return {
    async print(job: PrintJob) {
      const printed = await thread.ask(job).catch((error: Error) => {
        throw error instanceof TooBusy ? new Refusal("导出的人有点多，请稍后再试") : error;
      });
      if ("refusal" in printed) throw new Refusal(printed.refusal);
      return Buffer.from(printed.file);
    },
    stop: thread.stop,
  };
}
