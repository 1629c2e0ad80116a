import { onScopeDispose, watch } from "vue";
import { noteMistake } from "../../core/mistakes";
import { createPlaybackSampler } from "../../core/playbackSampler";
import { createHandsFree } from "../../platform/handsFree/handsFree";
import type { Programme } from "../../platform/handsFree/supply";
import { isReachable, whenReachable } from "../../platform/network";
import { onShow, onUnload } from "../../platform/pages/hooks";
import { remember } from "../../platform/remember";
import { getChineseSpeechUrl } from "../../study/speechUrl";
import { silence } from "../../study/useVoice";
import { lockScreenOf, lostNetwork } from "./lockScreen";

type Listener = Parameters<typeof createHandsFree>[0];
type List = Pick<Listener, "ended" | "broke" | "failed"> & {
  /** Stands on the lock screen. */
  title: string;
  /** Listening to it counts as study of this kind. */
  counts: Parameters<typeof createPlaybackSampler>;
  /** Names what is heard now. */
  current: () => string | number | undefined;
  /** The keys of the lock screen. */
  move: (step: 1 | -1) => unknown;
};

/**
 * A list that reads itself with the phone in a pocket. The page says what is heard, as a programme, and what comes
 * before and after; lock screen, time to sleep, Chinese voice and lost network are seen to here.
 */
export function useListReader({ title, counts, current, move, ...listener }: List) {
  const sampler = createPlaybackSampler(...counts);
  const handsFree = createHandsFree({
    ...listener,
    previous: () => move(-1),
    next: () => move(1),
    heard(seconds, rate) {
      const id = current();
      if (id !== undefined) sampler.sample(id, seconds, rate);
    },
    ...lostNetwork,
  });
  const { playing, sleepAt, sleepIn, pause, stop } = handsFree;
  watch(playing, (isOn) => isOn || sampler.pause());

  /** One question after the other: what is heard first isn't kept waiting by what follows. */
  let asked: Promise<unknown> = Promise.resolve();
  const chinese = remember((text: string) => {
    const address = asked.then(() => getChineseSpeechUrl(text));
    asked = address.catch(noteMistake);
    return address;
  }, 100);

  let closed = false;
  /** What can't be had for want of a network is asked for again when it is back. */
  async function patiently<T>(ask: () => Promise<T>): Promise<T> {
    for (;;) {
      try {
        return await ask();
      } catch (error) {
        if (await isReachable()) throw error;
        await whenReachable(() => !closed);
      }
    }
  }

  function close() {
    if (closed) return;
    closed = true;
    sampler.pause();
    handsFree.close();
  }
  onShow(handsFree.wake);
  onUnload(close);
  onScopeDispose(close);

  return {
    playing,
    sleepAt,
    sleepIn,
    pause,
    stop,
    patiently,
    chinese: chinese.get,
    isClosed: () => closed,
    /** `speed` in per cent. */
    play(programme: Programme, speed: number, starts = true) {
      if (starts) silence();
      lockScreenOf(title);
      handsFree.play(programme, speed / 100, starts);
    },
    /** False when there is nothing to go on with. */
    resume() {
      silence();
      lockScreenOf(title); // another page may have put its own there
      return handsFree.resume();
    },
    setSpeed: (speed: number) => handsFree.setRate(speed / 100),
  };
}
