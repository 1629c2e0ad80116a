/*
 * Feeds evenVolume made-up hums, a click and silence, and checks the factor it answers with.
 */
import { expect, test } from "vitest";
import { evenVolume } from "./loudness";

const rate = 16_000;
/** A second of a hum with a second of silence behind it. */
const hum = (height: number) =>
  Float32Array.from({ length: 2 * rate }, (_, at) => (at < rate ? height * Math.sin(at / 10) : 0));

test("soft and loud recordings come out alike, whatever pauses they have", () => {
  // Factor times peak is the height after scaling: about 2.83 × 0.08 and 0.283 × 0.8 both give
  // 0.226. The silent second has no power, so it drops out of the level.
  const [soft, loud] = [hum(0.08), hum(0.8)].map((samples) => evenVolume(samples, rate) * Math.max(...samples));
  expect(soft).toBeCloseTo(loud!, 2);
});

// These are upper bounds only. The 900 samples touch two steps of 800, fewer than the four that
// count as speech, so the factor is 1.
test.each([
  ["a click between soft sounds isn't cut off", Float32Array.of(...hum(0.05), 0.9), 0.95 / 0.9],
  ["a click is no speech", Float32Array.from({ length: rate }, (_, at) => (at < 900 ? 0.05 * Math.sin(at) : 0)), 1],
  ["a recording of nothing stays silent", hum(0.001), 1],
  ["silence itself can be played", hum(0), 1],
])("%s", (_, samples, most) => expect(evenVolume(samples, rate)).toBeLessThanOrEqual(most + 1e-6));
