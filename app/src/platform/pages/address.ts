type Value = string | number | boolean | undefined;

/** An address with its query: `addressWith("/pages/…", { bookId, from: 8 })`. What is undefined is left out. */
export function addressWith(path: string, query: Record<string, Value>) {
  const pairs = Object.entries(query).filter(([, value]) => value !== undefined);
  return pairs.length ? `${path}?${new URLSearchParams(pairs.map(([name, value]) => [name, String(value)]))}` : path;
}
