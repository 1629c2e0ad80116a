import { boundsOf, clamp, distance, eachSegment, mean, type Point, type Stroke } from "./strokes";

/*
 * The writing as the network sees it: level, upright, 32 pixels high. scripts/handwriting/ink.c draws its training
 * pictures by the same steps; change both together, and train again.
 */

const height = 32;
const widest = 320;

/** Values by row, column and channel. */
export type Grid = { height: number; width: number; channels: number; data: Float32Array };

export const pictureOf = (strokes: readonly Stroke[]) => draw(levelled(strokes));

/** Points at even distances, in pixels, and the width of the picture that holds them. */
function levelled(strokes: readonly Stroke[]) {
  const raw = boundsOf(strokes);
  const size = Math.max(raw.bottom - raw.top, (raw.right - raw.left) / 8, 1e-6);
  const lines = strokes.map((stroke) => smooth(resample(stroke, size / 32)));
  const points = lines.flat();

  // Level the line of writing. In a short word the slope can't be told, and hardly changes.
  const centre = { x: mean(points.map(({ x }) => x)), y: mean(points.map(({ y }) => y)) };
  let [xx, xy, yy] = [0, 0, 0];
  for (const point of points) {
    const [x, y] = [point.x - centre.x, point.y - centre.y];
    xx += x * x;
    xy += x * y;
    yy += y * y;
  }
  const slope = xy / (xx + 12 * yy + 1e-9);
  for (const point of points) point.y -= slope * point.x;

  // Set slanted letters upright, judging by the steep parts.
  let [lean, steep] = [0, 0.5 * size];
  eachSegment(lines, (from, to, length) => {
    const [dx, dy] = [to.x - from.x, to.y - from.y];
    if (!length || Math.abs(dy) <= 0.6 * Math.abs(dx)) return;
    lean += (dx * dy) / length;
    steep += (dy * dy) / length;
  });
  const slant = clamp(lean / steep, -0.8, 0.8);
  for (const point of points) point.x -= slant * point.y;

  // The spread of the ink gives the height, the number of upright strokes the width.
  const { left, right, top, bottom } = boundsOf(lines);
  const [width, tall] = [right - left, bottom - top];
  let [ink, sum, squares, climb] = [1e-9, 0, 0, 0];
  eachSegment(lines, (from, to, length) => {
    const y = (from.y + to.y) / 2 - top;
    ink += length;
    sum += length * y;
    squares += length * y * y;
    climb += Math.abs(to.y - from.y);
  });
  const middle = sum / ink;
  const spread = Math.max(Math.sqrt(Math.max(squares / ink - middle * middle, 0)), 0.02 * width, 1e-6);
  const scaleY = Math.min(6.5 / spread, (height - 3) / Math.max(tall, 1e-6));
  const uprights = climb / (3.5 * spread);
  const scaleX = Math.min(
    clamp((6.2 * uprights) / Math.max(width, 1e-6), 0.5 * scaleY, 1.7 * scaleY),
    (widest - 8) / Math.max(width, 1e-6),
  );
  const offset = clamp(height / 2 - middle * scaleY, 1.5, Math.max(1.5, height - 1.5 - tall * scaleY));
  for (const point of points) {
    point.x = (point.x - left) * scaleX + 4;
    point.y = (point.y - top) * scaleY + offset;
  }
  const pixels = Math.ceil(width * scaleX) + 8;
  return { lines, width: pixels + (pixels % 2) };
}

function resample(stroke: Stroke, step: number): Point[] {
  let length = 0;
  eachSegment([stroke], (_from, _to, part) => (length += part));
  const count = Math.max(1, Math.floor(length / step + 0.5));
  let [at, passed] = [0, 0];
  return Array.from({ length: count + 1 }, (_, place) => {
    const want = (place * length) / count;
    while (at < stroke.length - 1 && passed + distance(stroke[at]!, stroke[at + 1]!) < want) {
      passed += distance(stroke[at]!, stroke[at + 1]!);
      at++;
    }
    const from = stroke[at]!;
    const to = stroke[at + 1] ?? from;
    const gap = distance(from, to);
    const share = gap ? (want - passed) / gap : 0;
    return { x: from.x + share * (to.x - from.x), y: from.y + share * (to.y - from.y) };
  });
}

const smooth = (points: Point[]) =>
  points.map((point, index) => {
    const [before, after] = [points[index - 1], points[index + 1]];
    return before && after
      ? { x: (before.x + 2 * point.x + after.x) / 4, y: (before.y + 2 * point.y + after.y) / 4 }
      : point;
  });

/** Three channels: the ink, and its direction as the cosine and sine of twice the angle. */
function draw({ lines, width }: ReturnType<typeof levelled>): Grid {
  const data = new Float32Array(height * width * 3);
  eachSegment(lines, (from, to) => {
    const [dx, dy] = [to.x - from.x, to.y - from.y];
    const square = dx * dx + dy * dy;
    const isDot = square <= 1e-9;
    const cos = isDot ? 0 : (dx * dx - dy * dy) / square;
    const sin = isDot ? 0 : (2 * dx * dy) / square;
    const [x0, x1] = reach(from.x, to.x, width);
    const [y0, y1] = reach(from.y, to.y, height);
    for (let y = y0; y <= y1; y++) {
      for (let x = x0; x <= x1; x++) {
        const along = isDot ? 0 : clamp(((x - from.x) * dx + (y - from.y) * dy) / square, 0, 1);
        const ink = Math.min(1, 1.3 - Math.hypot(x - from.x - along * dx, y - from.y - along * dy));
        const at = (y * width + x) * 3;
        if (ink <= data[at]!) continue;
        data[at] = ink;
        data[at + 1] = ink * cos;
        data[at + 2] = ink * sin;
      }
    }
  });
  return { height, width, channels: 3, data };
}

const reach = (from: number, to: number, end: number): [number, number] => [
  Math.max(0, Math.floor(Math.min(from, to) - 1.3)),
  Math.min(end - 1, Math.ceil(Math.max(from, to) + 1.3)),
];
