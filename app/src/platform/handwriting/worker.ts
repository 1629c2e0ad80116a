import { createRecogniser } from "./recogniser";
import type { Guess } from "./spell";
import type { Stroke } from "./strokes";

export type Asked = { id: number; strokes: readonly Stroke[] };
export type Answered = { id: number; guesses: Guess[] };

/** Reads in a thread of its own, so that the next stroke never waits for the last word. The model comes first. */
let recognise: ReturnType<typeof createRecogniser> | undefined;

/** A browser runs new code slowly until it has seen it work: the first words would take four times as long as the rest. */
const scribble: Stroke = Array.from({ length: 80 }, (_, at) => ({ x: 3 * at, y: 6 * Math.abs(4 - (at % 8)) }));

addEventListener("message", ({ data }: MessageEvent<ArrayBuffer | Asked>) => {
  if (data instanceof ArrayBuffer) {
    recognise = createRecogniser(data);
    for (let times = 0; times < 4; times++) recognise([scribble]);
  } else postMessage({ id: data.id, guesses: recognise!(data.strokes, 8) } satisfies Answered);
});
