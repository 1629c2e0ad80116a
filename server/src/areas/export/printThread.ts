import { parentPort } from "node:worker_threads";
import { Refusal } from "../../http/refusal.ts";
import { buildWordListPdf } from "./layouts.ts";
import type { Printed, PrintJob } from "./printer.ts";

parentPort!.on("message", async ({ id, rows, request }: PrintJob & { id: number }) => {
  const answer = await print({ rows, request }).catch((error: Error) => ({ error: error.message }));
  parentPort!.postMessage({ id, ...answer });
});

async function print({ rows, request }: PrintJob): Promise<Printed> {
  try {
    return { file: await buildWordListPdf(rows, request) };
  } catch (error) {
    if (error instanceof Refusal) return { refusal: error.message };
    throw error;
  }
}
