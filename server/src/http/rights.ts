import { and, eq } from "drizzle-orm";
import { books } from "../areas/books/tables.ts";
import type { Queries } from "../database/migrate.ts";
import type { Learner } from "./server.ts";

/** Whether the learner made the book that the body names. System books belong to nobody. */
export async function ownsBook(db: Queries, learner: Learner, body: unknown) {
  const { bookId } = body as { bookId?: unknown };
  return (await db.$count(books, and(eq(books.id, String(bookId)), eq(books.ownerId, learner.id)))) > 0;
}
