/**
 * Where each row of a long list begins, when rows differ in height and turn out higher or lower than guessed. A
 * correction and a question both cost a few steps, however long the list is (a Fenwick tree: each place holds the sum
 * of the heights that end there).
 */
export function rowTops(count: number, heightOf: (index: number) => number) {
  const heights = Float64Array.from({ length: count }, (_, index) => heightOf(index));
  const sums = new Float64Array(count + 1);
  for (let place = 1; place <= count; place++) {
    sums[place]! += heights[place - 1]!;
    const above = place + (place & -place);
    if (above <= count) sums[above]! += sums[place]!;
  }
  const highest = 2 ** Math.floor(Math.log2(count || 1));

  /** The top of row `index`; of `count` rows, the end of the list. */
  function topOf(index: number) {
    let top = 0;
    for (let place = Math.min(index, count); place > 0; place -= place & -place) top += sums[place]!;
    return top;
  }

  /** The row that covers this height; outside the list the nearest one. */
  function rowAt(y: number) {
    let index = 0;
    let left = y;
    for (let step = highest; step; step >>= 1) {
      if (index + step <= count && sums[index + step]! <= left) {
        index += step;
        left -= sums[index]!;
      }
    }
    return Math.max(0, Math.min(index, count - 1));
  }

  /** Corrects a height and says by how much. */
  function resize(index: number, height: number) {
    const change = height - heights[index]!;
    heights[index] = height;
    for (let place = index + 1; place <= count; place += place & -place) sums[place]! += change;
    return change;
  }

  return { topOf, rowAt, resize };
}
