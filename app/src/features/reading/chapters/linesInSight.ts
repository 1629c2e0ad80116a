/** The first and the last line that can be read in this area, by their ids. Lines stand in the order of the text. None can once the page has been left. */
export function linesInSight(area: HTMLElement | null): { first: string; last: string } | undefined {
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
  return { first: idOf(first), last: idOf(Math.max(first, end - 1)) };
}
