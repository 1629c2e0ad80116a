/** Seconds from a number, "62.5", "62,5" or "00:01:02,500". */
export function parseSeconds(value: unknown, fallback = NaN): number {
  if (typeof value === "number") return Number.isFinite(value) ? value : fallback;
  const parts = String(value ?? "")
    .trim()
    .replace(",", ".")
    .split(":")
    .map((part) => (part.trim() ? Number(part) : NaN));
  const seconds = parts.reduce((sum, part) => sum * 60 + part, 0);
  return Number.isFinite(seconds) ? seconds : fallback;
}

/** The line that plays at a moment; the lines are in order. A line without a readable start counts as still to come. */
export function findSubtitleAtTime<Line extends { start?: unknown }>(
  lines: readonly Line[],
  time: unknown,
): Line | undefined {
  const now = parseSeconds(time);
  let low = 0;
  let high = lines.length - 1;
  let found: Line | undefined;
  while (low <= high && !Number.isNaN(now)) {
    const middle = (low + high) >> 1;
    if (parseSeconds(lines[middle]!.start, Infinity) <= now) {
      found = lines[middle];
      low = middle + 1;
    } else high = middle - 1;
  }
  return found;
}
