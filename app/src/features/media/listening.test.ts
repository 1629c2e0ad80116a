/*
 * Runs the listening programme without a player: `heard` pulls one passage after another and
 * writes down what a learner would hear, and the table compares that with the expected order and
 * rests.
 */
import type { ProgramLine } from "@velmo/protocol";
import { expect, test } from "vitest";
import { listeningProgramme, type ListeningPlan, type ListeningPoint } from "./listening";

/**
 * The second line lasts 2 seconds, so a "1.5x" rest after it is 3000 ms.
 */
const lines = [
  { english: "One.", start: 0, end: 1 },
  { english: "Two.", start: 10, end: 12 },
  { english: "Three.", start: 12, end: 13 },
] as ProgramLine[];

/** What is heard, as "rest in ms, line"; `mute` can't be heard. */
async function heard(plan: Partial<ListeningPlan>, from: Partial<ListeningPoint> = {}, mute = "") {
  const programme = listeningProgramme(
    lines,
    { passes: 2, interval: "2s", autoNext: true, ...plan },
    { place: 0, pass: 0, seconds: 0, ...from },
    { sound: ({ english }) => english, waits: () => undefined, says: () => undefined },
  );
  const all: string[] = [];
  let isHeard = true;
  // A plan with `passes: 0` never ends by itself; eight entries are enough to see it repeat.
  while (all.length < 8) {
    // The answer tells about the passage before. The first `next` has none, and a generator drops
    // its argument.
    const { done, value } = await programme.next(isHeard);
    if (done) break;
    const { sound, restMs } = value.pieces[0]!;
    isHeard = sound !== mute;
    if (isHeard) all.push(`${restMs} ${String(sound)}`);
  }
  return all;
}

test.each<[string, Parameters<typeof heard>, string[]]>([
  ["each line twice, with a rest between", [{}, { place: 1 }], ["0 Two.", "2000 Two.", "2000 Three.", "2000 Three."]],
  ["a rest as long as the line before", [{ passes: 1, interval: "1.5x" }, { place: 1 }], ["0 Two.", "3000 Three."]],
  ["it goes on in the middle of a line", [{ autoNext: false }, { pass: 1, seconds: 0.5 }], ["0 One."]],
  ["over and over", [{ passes: 0, interval: "0s" }], Array<string>(8).fill("0 One.")],
  ["a line without a voice is passed over", [{ passes: 1 }, {}, "Two."], ["0 One.", "2000 Three."]],
])("%s", async (_, asked, expected) => expect(await heard(...asked)).toEqual(expected));
