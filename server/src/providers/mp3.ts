import { Mp3Encoder } from "@breezystack/lamejs";

/** One channel. */
export function mp3Of(samples: Int16Array, rate: number, kilobits: number) {
  const encoder = new Mp3Encoder(1, rate, kilobits);
  // The encoder's bytes come signed, whatever its types say.
  return Buffer.concat([encoder.encodeBuffer(samples), encoder.flush()].map((part) => Uint8Array.from(part)));
}

/** The silence that encoder and player put before the first sample. */
export const leadSeconds = (rate: number) => 1105 / rate;
export const secondsOf = (mp3: Uint8Array, kilobits: number) => mp3.length / (kilobits * 125);
