import { eq } from "drizzle-orm";
import type { Queries } from "../../database/migrate.ts";
import { accounts, feedback } from "../accounts/tables.ts";
import { previewOf } from "./board.ts";

/** A learner of the board whose name isn't fit for children. It lies with what else learners tell whoever runs the server. */
export async function report(db: Queries, accountId: number, entry: string, now: Date) {
  const { name } = await previewOf(db, accountId, entry);
  const [reported] = await db
    .select({ userNo: accounts.userNo })
    .from(accounts)
    .where(eq(accounts.id, Number(entry)));
  const content = `举报：学号 ${reported!.userNo} 的名字「${name}」`;
  await db.insert(feedback).values({ accountId, content, sentAt: now });
  return null;
}
