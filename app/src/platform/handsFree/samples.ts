import { decoded } from "../audioOut";
import { asNow } from "../edition";
import { evenVolume } from "../loudness";
import { remember } from "../remember";
import { samples16 } from "../wave";
import { reelRate } from "./reel";

const patienceMs = 20_000;

/** The server has too much to do; it isn't the recording's fault. */
export class Busy extends Error {
  readonly seconds: number;
  constructor(answer: Response) {
    super(`answer ${answer.status}`);
    this.seconds = Math.min(Number(answer.headers.get("retry-after")) || 5, 60);
  }
}

const known = remember(async (address: string) => {
  const answer = await fetch(asNow(address), { signal: AbortSignal.timeout(patienceMs) });
  if (answer.status === 429 || answer.status === 503) throw new Busy(answer);
  const buffer = await decoded(answer, reelRate);
  const samples = buffer.getChannelData(0);
  return samples16(samples, evenVolume(samples, reelRate));
}, 60);

/** A recording, as loud as all others. What was heard lately is kept. */
export const samplesAt = known.get;
