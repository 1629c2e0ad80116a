import { readModel } from "./model";
import { look } from "./network";
import { pictureOf } from "./picture";
import { spell, type Guess } from "./spell";
import { splitLines, type Stroke } from "./strokes";

/**
 * Reads handwritten English from the strokes of a finger or a pen. It knows the shapes of letters and which of them
 * tend to follow each other, but no words.
 */
export function createRecogniser(file: ArrayBuffer) {
  const model = readModel(file);
  const read = (line: readonly Stroke[]) => spell(model, look(model.layers, pictureOf(line)));
  const goOn = (before: Guess[], after: Guess[]) =>
    before.flatMap((start) =>
      after.map((end) => ({
        text: start.text + end.text,
        score: start.score * end.score,
        shape: start.shape + end.shape,
      })),
    );

  /** Up to `count` readings, the likeliest first; none when nothing was written. */
  return (strokes: readonly Stroke[], count = 5): Guess[] => {
    const written = strokes.filter((stroke) => stroke.length);
    if (!written.length) return [];
    return splitLines(written)
      .map(read)
      .reduce(goOn)
      .sort((a, b) => b.score - a.score)
      .slice(0, count);
  };
}
