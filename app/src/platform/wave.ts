export const recordingRate = 16_000;

const headerBytes = 44;

/** What a WAV file with one channel of 16 bits begins with. */
function header(length: number, rate: number) {
  const view = new DataView(new ArrayBuffer(headerBytes));
  const write = (at: number, text: string) =>
    [...text].forEach((letter, place) => view.setUint8(at + place, letter.charCodeAt(0)));
  write(0, "RIFF");
  view.setUint32(4, 36 + 2 * length, true);
  write(8, "WAVEfmt ");
  view.setUint32(16, 16, true);
  view.setUint16(20, 1, true); // plain samples
  view.setUint16(22, 1, true); // of one channel
  view.setUint32(24, rate, true);
  view.setUint32(28, rate * 2, true);
  view.setUint16(32, 2, true);
  view.setUint16(34, 16, true);
  write(36, "data");
  view.setUint32(40, 2 * length, true);
  return view;
}

/** Samples from -1 to 1, `volume` times as loud, in the 16 bits of a file. */
export function samples16(samples: Float32Array, volume = 1) {
  const written = new Int16Array(samples.length);
  for (let at = 0; at < samples.length; at++) written[at] = Math.max(-1, Math.min(1, samples[at]! * volume)) * 32_767;
  return written;
}

/** Samples as a WAV file: one channel, 16 bits. */
export function waveFile(parts: readonly (Float32Array | Int16Array<ArrayBuffer>)[], rate = recordingRate): Blob {
  const length = parts.reduce((sum, part) => sum + part.length, 0);
  const written = parts.map((part) => (part instanceof Float32Array ? samples16(part) : part));
  return new Blob([header(length, rate), ...written], { type: "audio/wav" });
}

/** Only the beginning of such a file. */
export function cutWave(file: Blob, seconds: number, rate: number): Blob {
  const length = Math.round(seconds * rate);
  return new Blob([header(length, rate), file.slice(headerBytes, headerBytes + 2 * length)], { type: file.type });
}
