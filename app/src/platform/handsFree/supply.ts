import { isReachable, whenReachable } from "../network";
import { createReel, reelRate, type Reel, type Samples } from "./reel";
import { Busy, samplesAt } from "./samples";

/** Where a recording lies, or how to ask for its address. */
export type Sound = string | (() => Promise<string>);
export type Piece = {
  /** None for a rest alone. */
  sound?: Sound;
  /** Where in the recording to begin, in seconds. */
  from?: number;
  restMs?: number;
  /** It is heard, for so many seconds at its own pace. */
  begins?: (seconds: number) => void;
};
/** What belongs together: a word with all that is said of it. `begins`: a new thing to hear, where a pause goes back to. */
export type Passage = { pieces: readonly Piece[]; begins?: () => void };
/** What is to be heard, a passage at a time, long before its turn. It is told whether there was anything to hear in the last one. */
export type Programme = AsyncGenerator<Passage, void, boolean>;

/** A recording that fails is tried once more, then passed over. */
export type Failed = (event: "audio-retry" | "audio-skipped", address: string, reason: unknown) => void;

const reelSeconds = 30;
/** How long a lost network isn't noticed. */
const aheadSeconds = 180;
const addressPatienceMs = 10_000;
const mostBusy = 30;

const within = <T>(ms: number, asked: Promise<T>): Promise<T> => {
  let timer: ReturnType<typeof setTimeout>;
  const late = new Promise<never>((_, refuse) => {
    timer = setTimeout(() => refuse(new Error("speech request timeout")), ms);
  });
  return Promise.race([asked, late]).finally(() => clearTimeout(timer));
};
const pause = (seconds: number) => new Promise((resolve) => setTimeout(resolve, seconds * 1000));

/** Waits for the network as long as it takes, or until there is enough without. Nothing when the recording can't be had. */
export async function samplesOf(
  sound: Sound,
  isOver: () => boolean,
  failed?: Failed,
  enough = new Promise<void>(() => undefined),
): Promise<Samples | undefined> {
  let tries = 0;
  let busy = 0;
  while (!isOver()) {
    let from = "";
    try {
      from = typeof sound === "string" ? sound : await within(addressPatienceMs, sound());
      if (!/^(https?:\/)?\//i.test(from)) throw new Error("invalid audio source");
      return await samplesAt(from);
    } catch (error) {
      if (isOver()) return undefined;
      if (error instanceof Busy && busy++ < mostBusy) await pause(error.seconds);
      else if (!(await isReachable())) {
        const isBack = whenReachable(() => !isOver()).then(() => true);
        if (!(await Promise.race([enough.then(() => false), isBack]))) return undefined;
      } else {
        failed?.(tries ? "audio-skipped" : "audio-retry", from, error);
        if (tries++) return undefined;
      }
    }
  }
  return undefined;
}

type Means = {
  /** At which the reels will be played. */
  rate: () => number;
  /** There is something to hear again, or the programme is complete, after `next` had nothing. */
  arrived: () => void;
  failed?: Failed;
};

/** Joins what a programme names to reels, minutes before they are heard. */
export function createSupply({ rate, arrived, failed }: Means) {
  /** Whole reels, and one that is still growing. */
  const ready: Reel[] = [];
  let draft = createReel();
  let isOver = false;
  let isComplete = false;
  /** Somebody waits for the first passage that can be heard. */
  let isAwaited = true;
  /** Called when there is room for more. */
  let wake: (() => void) | undefined;

  async function fill(programme: Programme) {
    let heard = false;
    while (!isOver) {
      const ahead = [...ready, draft].reduce((sum, { seconds }) => sum + seconds(), 0);
      if (ahead > aheadSeconds * rate()) {
        await new Promise<void>((resolve) => (wake = resolve));
        continue;
      }
      const { done, value } = await programme.next(heard);
      if (done || isOver) break;
      heard = await record(value);
      if (isOver) break;
      if (draft.seconds() >= reelSeconds * rate()) {
        ready.push(draft);
        draft = createReel();
      }
      if (heard && isAwaited) arrived();
    }
    if (isOver) return void (await programme.return());
    isComplete = true;
    if (isAwaited) arrived();
  }

  /** False when there was nothing to hear in it. */
  async function record({ pieces, begins }: Passage) {
    // A word that lies on the phone is heard without a network, even where its meaning can't be said.
    let isEnough = () => {};
    const enough = new Promise<void>((resolve) => (isEnough = resolve));
    const recorded = await Promise.all(
      pieces.map(async (piece) => {
        const whole = piece.sound ? await samplesOf(piece.sound, () => isOver, failed, enough) : undefined;
        if (whole) isEnough();
        return { piece, samples: piece.from ? whole?.subarray(piece.from * reelRate) : whole };
      }),
    );
    if (isOver || !recorded.some(({ samples }) => samples)) return false;
    if (begins) draft.start();
    draft.mark(begins);
    for (const { piece, samples } of recorded) {
      if (piece.sound && !samples) continue;
      // In seconds of a reel that may be played faster.
      if (piece.restMs) draft.rest((piece.restMs / 1000) * rate());
      const seconds = (samples?.length ?? 0) / reelRate;
      draft.mark(piece.begins && (() => piece.begins!(seconds)));
      if (samples) draft.sound(samples);
    }
    return true;
  }

  return {
    fill,
    /** What has been joined so far, if it is anything. */
    next(): Reel | undefined {
      let reel = ready.shift();
      if (!reel && draft.seconds()) {
        reel = draft;
        draft = createReel();
      }
      isAwaited = !reel;
      wake?.();
      return reel;
    },
    isComplete: () => isComplete,
    isOver: () => isOver,
    end() {
      isOver = true;
      wake?.();
    },
  };
}
