import { Readable } from "node:stream";
import { setImmediate as pause } from "node:timers/promises";
import { isInParts, type Parts } from "../parts.ts";

/** Longer lists are written piece by piece. */
const shortList = 100;
/** About a millisecond's work, and what one reply may take at once. */
const signsAPiece = 50_000;
const signsAtOnce = 1_000_000;

const isPlain = (value: unknown): value is Record<string, unknown> =>
  typeof value === "object" && value !== null && Object.getPrototypeOf(value) === Object.prototype;

/** Reads the beginning of each list that comes in parts. One that ends there is an array like any other. */
export async function begun(datas: unknown): Promise<unknown> {
  if (isInParts(datas)) {
    const parts = datas[Symbol.asyncIterator]();
    const [first, second] = [await parts.next(), await parts.next()];
    if (second.done) return first.done ? [] : first.value;
    return resumed([first.value as unknown[], second.value], parts);
  }
  if (!isPlain(datas) || !Object.values(datas).some(isInParts)) return datas;
  const fields = Object.entries(datas).map(async ([name, value]) => [name, await begun(value)] as const);
  return Object.fromEntries(await Promise.all(fields));
}

async function* resumed<T>(read: T[][], rest: AsyncIterator<T[]>): Parts<T> {
  yield* read;
  yield* { [Symbol.asyncIterator]: () => rest };
}

/** Whether a reply holds a list that takes long to write, judged by its first entries. */
export function isLong(datas: unknown) {
  const lists = isPlain(datas) ? Object.values(datas) : [datas];
  return lists.some((list) => {
    if (!Array.isArray(list) || list.length <= shortList) return isInParts(list);
    const some = list.slice(0, 10);
    return (JSON.stringify(some).length / some.length) * list.length > signsAtOnce;
  });
}

let last: Promise<unknown> = Promise.resolve();

/** One piece at a time in the whole server, and after each everybody else is served first. */
function inTurn<T>(piece: () => T): Promise<T> {
  const done = last.then(() => pause()).then(piece);
  last = done.catch(() => {});
  return done;
}

/** What JSON.stringify gives, as it comes: the envelope and its data field by field, and what is long in them in slices. */
async function* textOf(value: unknown, depth = 0): AsyncGenerator<string> {
  if (isInParts(value)) yield* sliced(value, "[]", (some) => some);
  else if (Array.isArray(value) && value.length > shortList) yield* sliced([value], "[]", (some) => some);
  else if (isPlain(value) && depth < 2) {
    let before = "{";
    for (const [name, held] of Object.entries(value)) {
      if (held === undefined) continue;
      yield `${before}${JSON.stringify(name)}:`;
      yield* textOf(held, depth + 1);
      before = ",";
    }
    yield before === "{" ? "{}" : "}";
  } else if (isPlain(value)) yield* sliced([Object.entries(value)], "{}", Object.fromEntries);
  else yield JSON.stringify(value);
}

async function* sliced<T>(parts: Parts<T> | T[][], [open, close]: string, meant: (some: T[]) => object) {
  let before = open!;
  for await (const part of parts)
    for (let at = 0, step = 10; at < part.length;) {
      const some = part.slice(at, at + step);
      const text = await inTurn(() => JSON.stringify(meant(some)).slice(1, -1));
      yield before + text;
      before = ",";
      at += step;
      step = Math.ceil((step * signsAPiece) / (text.length + 1));
    }
  yield before === open ? `${open}${close}` : close!;
}

async function* piecesOf(value: unknown, sent: (signs: number) => void) {
  let piece = "";
  for await (const text of textOf(value)) {
    piece += text;
    if (piece.length < signsAPiece / 2) continue;
    sent(piece.length);
    yield piece;
    piece = "";
  }
  yield piece;
}

/** Ten thousand words as one text would hold everybody else up for as long as it takes to write them. */
export const longReply = (value: unknown, sent: (signs: number) => void) =>
  Readable.from(piecesOf(value, sent), { objectMode: false });
