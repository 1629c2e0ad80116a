import type { ProgramLine } from "@velmo/protocol";

/** A breath that is missing at its edge doesn't make a line unheard. In seconds. */
const nearlyAll = 0.2;

/** Which lines of a programme she has heard from beginning to end, whatever jumps lay between them. */
export function createHeard(from = 0) {
  const heard = new Set<number>();
  let untold: number[] = [];

  return {
    /** It goes on elsewhere. */
    jumped: (to: number) => (from = to),
    /** It has come to this place by playing. */
    played(lines: readonly Pick<ProgramLine, "sentenceIndex" | "start" | "end">[], to: number) {
      for (const { sentenceIndex, start, end } of lines) {
        if (heard.has(sentenceIndex) || from > start + nearlyAll || to < end - nearlyAll) continue;
        heard.add(sentenceIndex);
        untold.push(sentenceIndex);
      }
    },
    /** Those that nobody has been told of yet. */
    news() {
      const news = untold;
      untold = [];
      return news;
    },
  };
}
