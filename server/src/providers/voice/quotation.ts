export type VoicePart = { at: number; text: string; isQuoted: boolean };

/** Straight marks say by their neighbours whether they open or close. */
const mark = /["“”]/g;
const opens = (text: string, at: number) =>
  text[at] === "“" || (text[at] === '"' && /^$|[\s([—–-]/.test(text[at - 1] ?? "") && /\S/.test(text[at + 1] ?? ""));

/**
 * A sentence of a story, cut where a quotation begins and ends. It may begin or end within one: what stands before a
 * closing mark is quoted, and so is a sentence without any.
 */
export function quotationsIn(text: string): VoicePart[] {
  const marks = [...text.matchAll(mark)].map(({ index }) => ({ index, isOpening: opens(text, index) }));
  const parts: VoicePart[] = [];
  let at = 0;
  let isQuoted = !marks[0]?.isOpening;
  const close = (end: number) => {
    const part = text.slice(at, end);
    if (/[\p{L}\p{N}]/u.test(part)) parts.push({ at, text: part, isQuoted });
    at = end;
  };
  for (const { index, isOpening } of marks) {
    close(isOpening ? index : index + 1);
    isQuoted = isOpening;
  }
  close(text.length);
  return parts;
}
