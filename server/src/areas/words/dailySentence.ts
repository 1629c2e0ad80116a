import type { DailySentence } from "@velmo/protocol";
import { and, eq, sql } from "drizzle-orm";
import type { Queries } from "../../database/migrate.ts";
import { words } from "./tables.ts";

/** The same for everybody on that day. An outside service that fails is replaced by our own sentence. */
export async function dailySentence(db: Queries, service: string | undefined, day: string): Promise<DailySentence> {
  return (service && (await fromService(service, day))) || (await ownSentence(db, day));
}

async function fromService(service: string, day: string): Promise<DailySentence | undefined> {
  const query = new URLSearchParams({ c: "dailysentence", m: "getdetail", title: day });
  try {
    const reply = await fetch(`${service}/index.php?${query}`, { signal: AbortSignal.timeout(5000) });
    const { errno, picture2, note, content } = (await reply.json()) as { errno: number } & Partial<DailySentence>;
    return errno === 0 && note && content ? { picture2: picture2 ?? "", note, content } : undefined;
  } catch {
    return undefined;
  }
}

async function ownSentence(db: Queries, day: string): Promise<DailySentence> {
  const [word] = await db
    .select({ sentences: sql<string>`record->>'sentences'` })
    .from(words)
    .where(and(eq(words.taught, true), sql`record->>'sentences' like '[{%'`))
    .orderBy(sql`md5(${words.word} || ${day}::text)`)
    .limit(1);
  const [first] = word ? (JSON.parse(word.sentences) as { sentence: string; meaning: string }[]) : [];
  return first
    ? { picture2: "", note: first.meaning, content: first.sentence }
    : { picture2: "", note: "熟能生巧。", content: "Practice makes perfect." };
}
