import { eq, lt } from "drizzle-orm";
import type { FastifyRequest } from "fastify";
import { randomBytes } from "node:crypto";
import type { Server } from "./shared/server.ts";
import { hashOf } from "../areas/accounts/sessions.ts";
import { printedLists } from "../areas/books/tables.ts";
import { openPrinter, rowsOf, type PrintJob } from "../areas/export/printer.ts";
import { exportRows } from "../areas/export/rows.ts";

const address = "/kq/wordreview/word/export/file";
/** What it takes to lay out a row with all that can be printed. */
const msARow = 5;
/** Time enough to download it again when the train has left the tunnel. */
const lifeMs = 10 * 60_000;

export function exportRoutes({ call, http, db, clock }: Server) {
  const printer = openPrinter();
  http.addHook("onClose", printer.stop);

  call("/kq/wordreview/word/export/data", async ({ db, learner, body }) => ({
    words: await exportRows(db, learner, body),
  }));

  async function print(job: PrintJob, title: string, { request, now }: { request: FastifyRequest; now: Date }) {
    request.spend(rowsOf(job).length * msARow);
    const file = await printer.print(job, request.asker);
    const key = randomBytes(24).toString("base64url");
    await db.delete(printedLists).where(lt(printedLists.madeAt, new Date(now.getTime() - lifeMs)));
    await db.insert(printedLists).values({ keyHash: hashOf(key), title, file, madeAt: now });
    return { pdf: `${address}/${key}.pdf` };
  }
  call("/kq/wordreview/word/export/pdf", async (ask) =>
    print(
      { rows: await exportRows(ask.db, ask.learner, ask.body), request: ask.body },
      ask.body.pdfTitle?.trim() || "单词表",
      ask,
    ),
  );
  call("/kq/wordreview/sentence/export/pdf", (ask) =>
    print({ sentences: ask.body }, ask.body.pdfTitle?.trim() || "句子", ask),
  );

  // A phone's document viewer sends no token. The address itself is the secret, told to one learner and short-lived.
  http.get<{ Params: { key: string } }>(`${address}/:key.pdf`, async (request, reply) => {
    const [found] = await db
      .select()
      .from(printedLists)
      .where(eq(printedLists.keyHash, hashOf(request.params.key)));
    if (!found || found.madeAt.getTime() < clock().getTime() - lifeMs)
      return reply.code(404).type("text/plain; charset=utf-8").send("文件已过期，请重新导出");
    return reply
      .type("application/pdf")
      .header("cache-control", "private, no-store")
      .header("content-disposition", `inline; filename*=UTF-8''${encodeURIComponent(found.title)}.pdf`)
      .send(found.file);
  });
}
