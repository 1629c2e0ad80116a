import type { Path, Reply } from "@velmo/protocol";
import { and, eq } from "drizzle-orm";
import { answeredRequests } from "../../areas/accounts/tables.ts";
import type { Queries } from "../../database/migrate.ts";
import type { Learner } from "../../areas/accounts/learner.ts";
import type { Ask } from "./server.ts";

/**
 * Does the work of a request id once. Repeats, also at the same moment, get the first reply:
 *
 *     call("/kq/seed/word/book/units/v2/create-book", (ask) => once(ask, ask.body.requestId, (db) => createBook(db, ask.body)));
 *
 * Without an id it is done each time. The work uses the transaction that it is handed, and nothing else: its changes and the reply are stored together or not at all.
 */
export function once<P extends Path>(
  ask: Ask<P> & { learner: Learner },
  requestId: string | undefined,
  work: (db: Queries) => Promise<Reply<P>>,
): Promise<Reply<P>> {
  if (!requestId) return ask.db.transaction(work);
  const key = { accountId: ask.learner.id, path: ask.request.url.split("?", 1)[0]!, requestId };
  return ask.db.transaction(async (db) => {
    // Where another has begun the same request, this waits until it has ended.
    const [mine] = await db
      .insert(answeredRequests)
      .values({ ...key, askedAt: ask.now })
      .onConflictDoNothing()
      .returning({ path: answeredRequests.path });
    const row = and(
      eq(answeredRequests.accountId, key.accountId),
      eq(answeredRequests.path, key.path),
      eq(answeredRequests.requestId, requestId),
    );
    if (!mine) {
      const [answered] = await db.select({ reply: answeredRequests.reply }).from(answeredRequests).where(row);
      return answered!.reply as Reply<P>;
    }
    const reply = await work(db);
    await db.update(answeredRequests).set({ reply }).where(row);
    return reply;
  });
}
