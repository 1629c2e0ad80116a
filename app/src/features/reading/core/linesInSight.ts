/**
 * The first and the last line that can be read in this area, by their ids, and where she is: at the line that she has
 * tapped or heard, until it has gone out of sight. Lines stand in the order of the text. None can be read once the page
 * has been left.
 */
export function linesInSight(area: HTMLElement | null, was = "") {
  const lines = area?.querySelectorAll<HTMLElement>("[data-line]");
  if (!lines?.length || !area!.isConnected) return undefined;
  const { top, bottom } = area!.getBoundingClientRect();
  /** How many lines lie above, in a few steps: a long chapter has a thousand. */
  const before = (isAbove: (box: DOMRect) => boolean) => {
    let [from, to] = [0, lines.length];
    while (from < to) {
      const middle = (from + to) >> 1;
      if (isAbove(lines[middle]!.getBoundingClientRect())) from = middle + 1;
      else to = middle;
    }
    return from;
  };
  const first = before((box) => box.top + Math.min(box.height / 2, 40) < top);
  const end = before((box) => box.bottom <= bottom + 4);
  const idOf = (at: number) => lines[Math.min(Math.max(0, at), lines.length - 1)]!.dataset.line!;
  const old = was && area!.querySelector(`[data-line="${CSS.escape(was)}"]`)?.getBoundingClientRect();
  const isSeen = old && old.bottom > top && old.top < bottom;
  return { first: idOf(first), last: idOf(Math.max(first, end - 1)), at: isSeen ? was : idOf(first) };
}
