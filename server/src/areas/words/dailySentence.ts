import { dailySentences } from "@velmo/content";
import type { DailySentence } from "@velmo/protocol";

/** The same for everybody on that day. An outside service that fails is replaced by our own sentence. */
export async function dailySentence(service: string | undefined, day: string): Promise<DailySentence> {
  return (service && (await fromService(service, day))) || ownSentence(day);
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

/** Ninety days, then from the start again; counted from a fixed day. */
function ownSentence(day: string): DailySentence {
  const sentences = dailySentences();
  const days = Math.round((Date.parse(day) - Date.parse("2026-12-23")) / 86_400_000);
  const at = ((days % sentences.length) + sentences.length) % sentences.length;
  const [content, note] = sentences[at]!.text;
  return { picture2: "", note, content };
}
