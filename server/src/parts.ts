/**
 * A list that is read while it is sent: a reply may hold one in place of an array. So ten thousand words never lie in
 * memory together, and nobody's answer waits until all of them have been read.
 */
export type Parts<T> = AsyncIterable<T[]>;

export const isInParts = (value: unknown): value is Parts<unknown> =>
  typeof value === "object" && value !== null && Symbol.asyncIterator in value;

const aPart = 500;

/** Reads so many at a time. */
export async function* inParts<In, Out>(all: In[], read: (part: In[]) => Promise<Out[]>, size = aPart): Parts<Out> {
  for (let at = 0; at < all.length; at += size) yield await read(all.slice(at, at + size));
}

export async function* eachOf<In, Out>(parts: Parts<In>, change: (one: In) => Out): Parts<Out> {
  for await (const part of parts) yield part.map(change);
}

/** For what needs the list as one, and knows that it is short. */
export async function wholeList<T>(parts: T[] | Parts<T>): Promise<T[]> {
  if (Array.isArray(parts)) return parts;
  const all: T[] = [];
  for await (const part of parts) for (const one of part) all.push(one);
  return all;
}

/** A reply whose lists may come in parts. */
export type Sent<Reply> = {
  [Field in keyof Reply]: Reply[Field] | (Reply[Field] extends (infer One)[] ? Parts<One> : never);
};
