import { eq } from "drizzle-orm";
import type { Queries } from "../../database/migrate.ts";
import { textWith } from "../library/suits.ts";
import { programmes } from "../media/tables.ts";
import { withinRange } from "./articles.ts";
import { articles } from "./tables.ts";

/** A text to talk about these words, from an article at her level or a film; "" where none holds them. */
export async function lessonWith(db: Queries, accountId: number, words: readonly string[]) {
  const range = await withinRange(db, accountId);
  const found = await textWith(db, accountId, words, range);
  if (found?.contentType === "VIDEO") {
    const [film] = await db.select().from(programmes).where(eq(programmes.id, found.contentId));
    return film?.lines.map(({ english }) => english).join("\n") ?? "";
  }
  if (!found) return "";
  const [text] = await db.select().from(articles).where(eq(articles.id, found.contentId));
  return text!.paragraphs.map((lines) => lines.map(({ english }) => english).join(" ")).join("\n");
}
