type Readable = { lexileOfficial?: boolean; lexileLabel?: string; lexileMin?: number; lexileMax?: number };
/** How hard a text is: measured officially, or the readers whom it suits. */
export function difficulty({ lexileOfficial, lexileLabel, lexileMin = 0, lexileMax = 0 }: Readable) {
  if (lexileOfficial && lexileLabel) return lexileLabel;
  return lexileMax > lexileMin ? `建议 ${lexileMin}–${lexileMax}L` : "难度待评估";
}
export const readingMinutes = (seconds = 0) => Math.max(1, Math.ceil(seconds / 60));
