type Limits = { most: number; types: readonly string[]; cache: RequestCache };
const patienceMs = 8000;

/** A file from a host that isn't ours to trust: only of these types, no larger than that, and in time. Nothing otherwise. */
export async function fetchWithin(address: string, { most, types, cache }: Limits): Promise<Blob | undefined> {
  const stop = new AbortController();
  const timer = setTimeout(() => stop.abort(), patienceMs);
  try {
    const answer = await fetch(address, { cache, credentials: "omit", redirect: "error", signal: stop.signal });
    const type = (answer.headers.get("content-type") ?? "").split(";")[0]!.trim().toLowerCase();
    const isRight = answer.ok && types.includes(type) && Number(answer.headers.get("content-length") ?? 0) <= most;
    if (!isRight || !answer.body) return undefined;
    const parts: Uint8Array<ArrayBuffer>[] = [];
    let size = 0;
    for (const reader = answer.body.getReader(); ;) {
      const { done, value } = await reader.read();
      if (done) break;
      size += value.length;
      if (size > most) return undefined;
      parts.push(value);
    }
    return size ? new Blob(parts, { type }) : undefined;
  } catch {
    return undefined;
  } finally {
    clearTimeout(timer);
    stop.abort(); // what is left of it isn't wanted
  }
}
