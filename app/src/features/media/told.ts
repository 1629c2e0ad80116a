/** 01:16 for 76 seconds. */
export function playingTime(seconds = 0) {
  const whole = Math.max(0, Math.floor(seconds));
  return [Math.floor(whole / 60), whole % 60].map((part) => String(part).padStart(2, "0")).join(":");
}

/** How far she is with something, for the foot of its card. */
export const learned = (percent: number) => ({ percent, label: percent > 0 ? `已学 ${percent}%` : "未开始" });

type Readable = { lexileOfficial?: boolean; lexileLabel?: string; lexileMin?: number; lexileMax?: number };
/** How hard a text is: measured officially, or the readers whom it suits. */
export function difficulty({ lexileOfficial, lexileLabel, lexileMin = 0, lexileMax = 0 }: Readable) {
  if (lexileOfficial && lexileLabel) return lexileLabel;
  return lexileMax > lexileMin ? `建议 ${lexileMin}–${lexileMax}L` : "难度待评估";
}
export const readingMinutes = (seconds = 0) => Math.max(1, Math.ceil(seconds / 60));
