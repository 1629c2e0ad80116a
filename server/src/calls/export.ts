import { eq, lt } from "drizzle-orm";
import { randomBytes } from "node:crypto";
import type { Server } from "./ground/server.ts";
import { hashOf } from "../areas/accounts/sessions.ts";
import { printedLists } from "../areas/books/tables.ts";
import { openPrinter } from "../areas/export/printer.ts";
import { exportRows } from "../areas/export/rows.ts";

const address = "/kq/wordreview/word/export/file";
/** What it takes to lay out a word with all that can be printed. */
const msARow = 5;
/** Time enough to download it again when the train has left the tunnel. */
const lifeMs = 10 * 60_000;

export function exportRoutes({ call, http, db, clock }: Server) {
  const printer = openPrinter();
  http.addHook("onClose", printer.stop);

  call("/kq/wordreview/word/export/data", async ({ db, learner, body }) => ({
    words: await exportRows(db, learner, body),
  }));

  call("/kq/wordreview/word/export/pdf", async ({ db, learner, body, now, request }) => {
    const rows = await exportRows(db, learner, body);
    request.spend(rows.length * msARow);
    const file = await printer.print({ rows, request: body }, request.asker);
    const key = randomBytes(24).toString("base64url");
    await db.delete(printedLists).where(lt(printedLists.madeAt, new Date(now.getTime() - lifeMs)));
    await db
      .insert(printedLists)
      .values({ keyHash: hashOf(key), title: body.pdfTitle?.trim() || "单词表", file, madeAt: now });
    return { pdf: `${address}/${key}.pdf` };
  });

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
