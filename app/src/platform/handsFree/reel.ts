import { cutWave, waveFile } from "../wave";

/** All that speech needs. */
export const reelRate = 24_000;
export type Samples = Int16Array<ArrayBuffer>;

const breathSeconds = 0.5;

type Mark = { at: number; begins: () => void };
/**
 * As quiet as an empty room, but not dead: headphones fall asleep in perfect silence and swallow the next word's
 * beginning, and phones take a page that makes no sound for one that nobody uses.
 */
const secondOfSilence: Samples = Int16Array.from({ length: reelRate }, () => Math.random() * 64 - 32);

/** Recordings and the silence between them as one piece of sound, and what begins when in it. */
export function createReel() {
  let parts: Samples[] = [];
  let length = 0;
  const marks: Mark[] = [];
  const starts: number[] = [];
  const sounds: { from: number; until: number }[] = [];
  let file: Blob | undefined;

  const seconds = () => length / reelRate;
  function add(samples: Samples) {
    parts.push(samples);
    length += samples.length;
  }
  return {
    seconds,
    /** From here on something else is heard. */
    mark: (begins?: () => void) => begins && marks.push({ at: seconds(), begins }),
    /** After a pause the listener hears it from here again. */
    start: () => starts.push(seconds()),
    rest(duration: number) {
      let left = Math.round(duration * reelRate);
      for (; left > 0; left -= reelRate) add(secondOfSilence.subarray(0, Math.min(left, reelRate)));
    },
    sound(samples: Samples) {
      const last = sounds.at(-1);
      const from = seconds();
      add(samples);
      if (last && from - last.until <= breathSeconds) last.until = seconds();
      else sounds.push({ from, until: seconds() });
    },
    /** The whole, or what is heard until then. */
    file(until = Infinity) {
      file ??= waveFile(parts, reelRate);
      parts = []; // the file has them now
      return until < seconds() ? cutWave(file, until, reelRate) : file;
    },
    marks: marks as readonly Mark[],
    startBefore: (position: number) => starts.findLast((start) => start <= position) ?? 0,
    /** How much of the time until then something was said; a breath between two words belongs to it. */
    sounded: (position: number) =>
      sounds.reduce((sum, { from, until }) => sum + Math.max(0, Math.min(position, until) - from), 0),
  };
}
export type Reel = ReturnType<typeof createReel>;
