/** Loud enough beside a bus, with room for the peaks of speech. */
const wished = 0.16;
const highestPeak = 0.95;

/**
 * By how much speech must be raised or lowered to be as loud as all other. Pauses don't count, and a recording that is
 * almost silent stays so: only its noise would grow. A click, such as a single t, stays a click.
 */
export function evenVolume(samples: Float32Array, rate: number) {
  const step = Math.max(1, Math.round(rate / 20));
  const powers: number[] = [];
  let peak = 0;
  for (let from = 0; from < samples.length; from += step) {
    let power = 0;
    const until = Math.min(from + step, samples.length);
    for (let at = from; at < until; at++) {
      const sample = samples[at]!;
      power += sample * sample;
      if (Math.abs(sample) > peak) peak = Math.abs(sample);
    }
    powers.push(power / (until - from));
  }
  const loudest = Math.max(0, ...powers);
  const spoken = powers.filter((power) => power > loudest / 100);
  if (spoken.length < 4) return 1;
  const level = Math.sqrt(spoken.reduce((sum, power) => sum + power, 0) / spoken.length);
  return level >= 0.002 ? Math.min(wished / level, highestPeak / peak, 4) : 1; // no number when all is silent
}
