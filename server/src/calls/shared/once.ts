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
 * Where the reply shows more than what came of the work, a second function makes it anew each time, and only the
 * outcome is kept:
 *
 *     once(ask, id, (db) => drawThing(db, …), async (db, prize) => ({ ...(await roomState(db, …)), prize }));
 *
 * Without an id it is done each time. The work uses the transaction that it is handed, and nothing else: its changes and the reply are stored together or not at all.
 */
export function once<P extends Path>(
  ask: Ask<P> & { learner: Learner },
  requestId: string | undefined,
  work: (db: Queries) => Promise<Reply<P>>,
): Promise<Reply<P>>;
export function once<P extends Path, Outcome>(
  ask: Ask<P> & { learner: Learner },
  requestId: string | undefined,
  work: (db: Queries) => Promise<Outcome>,
  answer: (db: Queries, outcome: Outcome) => Promise<Reply<P>>,
): Promise<Reply<P>>;
export function once<P extends Path, Outcome>(
  ask: Ask<P> & { learner: Learner },
  requestId: string | undefined,
  work: (db: Queries) => Promise<Outcome>,
  answer = (_: Queries, outcome: Outcome) => Promise.resolve(outcome as Reply<P>),
): Promise<Reply<P>> {
  if (!requestId) return ask.db.transaction(async (db) => answer(db, await work(db)));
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
      return answer(db, answered!.reply as Outcome);
    }
    const outcome = await work(db);
    await db
      .update(answeredRequests)
      .set({ reply: outcome ?? null })
      .where(row);
    return answer(db, outcome);
  });
}
