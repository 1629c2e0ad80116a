import { online, whenReachable } from "../../platform/network";
import type { SystemPlayer } from "../../platform/systemPlayer";
import type { Playing } from "./player";

const longestSilenceMs = 8000;
const mostRetries = 3;

/** What is done while a programme doesn't come: she needn't do anything, out of the tunnel it goes on. */
export function createPatience(playing: Playing, engine: () => SystemPlayer | undefined, retry: () => void) {
  let waiting: ReturnType<typeof setInterval> | undefined;
  let lastFailure = { time: -1, times: 0 };
  return {
    /** After a long tunnel a browser has given up without a word. */
    waits() {
      if (!playing.isPlaying) return;
      playing.status = "loading";
      clearInterval(waiting);
      let loadedTo = engine()!.loadedTo;
      waiting = setInterval(() => {
        const now = engine();
        if (playing.status !== "loading" || !now) return clearInterval(waiting);
        const hasCome = now.loadedTo > loadedTo;
        loadedTo = now.loadedTo;
        if (!hasCome && online.value) retry();
      }, longestSilenceMs);
    },
    failed() {
      playing.status = "failed";
      const isSamePlace = Math.abs(playing.time - lastFailure.time) < 1;
      lastFailure = { time: playing.time, times: isSamePlace ? lastFailure.times + 1 : 1 };
      if (lastFailure.times > mostRetries) return; // it isn't the network
      const mine = playing.programme;
      const isWanted = () => playing.status === "failed" && playing.programme === mine;
      void whenReachable(isWanted).then(() => isWanted() && retry());
    },
  };
}
