/** Speech as the engine gives it: one channel, 16 bits. */
export const sampleRate = 22_050;

const loudness = 0.13;
const highest = 0.89;
const quiet = 0.004;

const seconds = (time: number) => Math.round(time * sampleRate);

/** Without the silence around it, as loud as every other recording, and never so loud that it cracks. */
export function levelled(samples: Int16Array): Int16Array {
  const isHeard = (sample: number) => Math.abs(sample) > quiet * 32_768;
  const start = Math.max(0, samples.findIndex(isHeard) - seconds(0.01));
  const end = Math.min(samples.length, samples.findLastIndex(isHeard) + seconds(0.03));
  const spoken = samples.slice(start, end);
  if (!spoken.length) return spoken;
  let peak = 0;
  let power = 0;
  for (const sample of spoken) {
    peak = Math.max(peak, Math.abs(sample) / 32_768);
    power += (sample / 32_768) ** 2;
  }
  const gain = Math.min(loudness / Math.sqrt(power / spoken.length), highest / peak);
  const fade = seconds(0.008);
  return spoken.map((sample, at) => sample * gain * Math.min(1, at / fade, (spoken.length - at) / fade));
}

/** Players cut the first moment of a file, and the last one ends in a click. */
export function framed(samples: Int16Array): Int16Array {
  const whole = new Int16Array(samples.length + seconds(0.15));
  whole.set(samples, seconds(0.05));
  return whole;
}

/** Each piece in its own slot of time; what is too long for it ends with it. Nobody waits for the rest of the last slot. */
export function inSlots(pieces: { samples: Int16Array; slot: number }[]): Int16Array {
  const whole = new Int16Array(seconds(pieces.reduce((sum, { slot }) => sum + slot, 0)));
  let start = 0;
  let end = 0;
  for (const { samples, slot } of pieces) {
    const spoken = samples.subarray(0, seconds(slot - 0.03));
    whole.set(spoken, seconds(start + 0.02));
    end = seconds(start + 0.02) + spoken.length;
    start += slot;
  }
  return whole.subarray(0, end + seconds(0.1));
}

export const silence = (time: number) => new Int16Array(seconds(time));
