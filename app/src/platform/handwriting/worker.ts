import { createRecogniser } from "./recogniser";
import type { Guess } from "./spell";
import type { Stroke } from "./strokes";

export type Asked = { id: number; strokes: readonly Stroke[] };
export type Answered = { id: number; guesses: Guess[] };

/** Reads in a thread of its own, so that the next stroke never waits for the last word. The model comes first. */
let recognise: ReturnType<typeof createRecogniser> | undefined;
addEventListener("message", ({ data }: MessageEvent<ArrayBuffer | Asked>) => {
  if (data instanceof ArrayBuffer) recognise = createRecogniser(data);
  else postMessage({ id: data.id, guesses: recognise!(data.strokes, 8) } satisfies Answered);
});
