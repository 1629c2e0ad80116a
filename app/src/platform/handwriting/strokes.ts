export type Point = { x: number; y: number };
/** What a finger drew between touching the surface and leaving it. */
export type Stroke = readonly Point[];

export function boundsOf(strokes: readonly Stroke[]) {
  const bounds = { left: Infinity, right: -Infinity, top: Infinity, bottom: -Infinity };
  for (const { x, y } of strokes.flat()) {
    bounds.left = Math.min(bounds.left, x);
    bounds.right = Math.max(bounds.right, x);
    bounds.top = Math.min(bounds.top, y);
    bounds.bottom = Math.max(bounds.bottom, y);
  }
  return bounds;
}

export function eachSegment(strokes: readonly Stroke[], use: (from: Point, to: Point, length: number) => void) {
  for (const stroke of strokes) {
    for (let i = 1; i < stroke.length; i++) use(stroke[i - 1]!, stroke[i]!, distance(stroke[i - 1]!, stroke[i]!));
  }
}

export const distance = (from: Point, to: Point) => Math.hypot(to.x - from.x, to.y - from.y);
export const mean = (values: number[]) => values.reduce((sum, value) => sum + value, 0) / values.length;
export const clamp = (value: number, low: number, high: number) => Math.min(Math.max(value, low), high);

/** A finger soon reaches the edge and goes on below: the strokes of each line, from top to bottom. */
export function splitLines(strokes: readonly Stroke[]): (readonly Stroke[])[] {
  const height = (part: readonly Stroke[]) => mean(part.flat().map(({ y }) => y));
  let best = 0;
  let widest = 0;
  for (let i = 1; i < strokes.length; i++) {
    const [above, below] = [strokes.slice(0, i), strokes.slice(i)];
    const drop = height(below) - height(above);
    if (drop <= widest || !areLines(above, below)) continue;
    best = i;
    widest = drop;
  }
  return best ? [strokes.slice(0, best), strokes.slice(best)].flatMap(splitLines) : [strokes];
}

/** Two lines of like height, one under the other; not a letter and its lower part. */
function areLines(above: readonly Stroke[], below: readonly Stroke[]) {
  const [a, b] = [boundsOf(above), boundsOf(below)];
  const [upper, lower] = [bulkOf(above), bulkOf(below)];
  const heights = [upper.bottom - upper.top, lower.bottom - lower.top];
  const width = Math.min(a.right - a.left, b.right - b.left);
  return (
    upper.bottom < lower.top &&
    Math.min(a.right, b.right) - Math.max(a.left, b.left) > 0.5 * width &&
    Math.min(...heights) > 0.4 * Math.max(...heights) &&
    width > Math.max(...heights)
  );
}

/** Where most of the ink lies; the furthest tenths are loops and tails. */
function bulkOf(strokes: readonly Stroke[]) {
  const ys = strokes
    .flat()
    .map(({ y }) => y)
    .sort((a, b) => a - b);
  return { top: ys[Math.floor(0.1 * (ys.length - 1))]!, bottom: ys[Math.ceil(0.9 * (ys.length - 1))]! };
}
