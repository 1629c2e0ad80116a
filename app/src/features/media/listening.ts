import type { ProgramLine } from "@velmo/protocol";
import type { Passage, Programme } from "../../platform/handsFree/supply";

export const intervals = [
  { value: "0s", label: "0秒" },
  { value: "2s", label: "2秒" },
  { value: "4s", label: "4秒" },
  { value: "8s", label: "8秒" },
  { value: "15s", label: "15秒" },
  { value: "0.5x", label: "0.5倍句长" },
  { value: "1x", label: "1.0倍句长" },
  { value: "1.5x", label: "1.5倍句长" },
  { value: "2x", label: "2倍句长" },
  { value: "3x", label: "3倍句长" },
] as const;

export type ListeningPlan = {
  /** How often each line is heard; 0 is without end. */
  passes: number;
  /** The rest after each time: seconds, or a share of the line's own length. */
  interval: (typeof intervals)[number]["value"];
  /** On with the next line by itself. */
  autoNext: boolean;
};

type Timed = Pick<ProgramLine, "start" | "end">;
export const restMs = ({ interval }: Pick<ListeningPlan, "interval">, { start, end }: Timed) =>
  1000 * parseFloat(interval) * (interval.endsWith("x") ? Math.max(0, end - start) : 1);

/** Where it begins: a line, how often that has been heard, and how many seconds of it. */
export type ListeningPoint = { place: number; pass: number; seconds: number };

type Told = {
  sound: (line: ProgramLine) => string;
  /** The rest before the next time. */
  waits: () => void;
  /** A line is heard from `seconds` on, for `left` seconds. */
  says: (point: ListeningPoint, left: number) => void;
};

/** The lines one after another, each as often as she wants it. */
export async function* listeningProgramme(
  lines: readonly ProgramLine[],
  plan: ListeningPlan,
  from: ListeningPoint,
  { sound, waits, says }: Told,
): Programme {
  let rest = 0;
  let silent = 0;
  for (let { place, pass, seconds } = from; place < lines.length; [place, pass] = [place + 1, 0]) {
    const line = lines[place]!;
    for (; !plan.passes || pass < plan.passes; pass++) {
      const point = { place, pass, seconds };
      const passage: Passage = {
        begins: rest ? waits : () => undefined, // a pause goes back to it
        pieces: [{ sound: sound(line), from: seconds, restMs: rest, begins: (left) => says(point, left) }],
      };
      const isHeard = yield passage;
      seconds = 0;
      if (isHeard) silent = 0;
      else if (++silent > lines.length) return;
      else break; // there is nothing to hear of this line
      rest = restMs(plan, line);
    }
    if (!plan.autoNext) return;
    seconds = 0; // also where a line had no pass left to go on in
  }
}
