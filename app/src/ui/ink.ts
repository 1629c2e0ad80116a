/** A point of the surface in px, and its time in ms. */
export type InkPoint = [x: number, y: number, time: number];

const thickness = 3.4;
/** A quick finger leaves a thinner line, a resting one a fuller one. */
const thicknessAt = ([x, y, time]: InkPoint, [x0, y0, time0]: InkPoint) => {
  const speed = Math.hypot(x - x0, y - y0) / Math.max(time - time0, 1);
  return thickness * Math.min(1.25, Math.max(0.65, 1.25 - 0.3 * speed));
};
const between = ([x0, y0]: InkPoint, [x1, y1]: InkPoint) => [(x0 + x1) / 2, (y0 + y1) / 2] as const;

/** Draws a line that can grow point by point: each new one costs a single stroke of the brush. */
export function createBrush(surface: CanvasRenderingContext2D) {
  let points: InkPoint[] = [];
  let width = thickness;

  function draw(from: readonly [number, number], through: readonly [number, number], to: readonly [number, number]) {
    surface.lineWidth = width;
    surface.beginPath();
    surface.moveTo(...from);
    surface.quadraticCurveTo(...through, ...to);
    surface.stroke();
  }

  return {
    start(point: InkPoint) {
      points = [point];
      width = thickness;
      surface.beginPath();
      surface.arc(point[0], point[1], thickness / 2, 0, 2 * Math.PI);
      surface.fill();
    },
    go(point: InkPoint) {
      const last = points.at(-1)!;
      const before = points.at(-2);
      width += 0.35 * (thicknessAt(point, last) - width);
      const middle = between(last, point);
      if (before) draw(between(before, last), [last[0], last[1]], middle);
      else draw([last[0], last[1]], middle, middle);
      // The ink reaches the finger at once; the next curve covers this end.
      draw(middle, middle, [point[0], point[1]]);
      points = [last, point];
    },
  };
}
