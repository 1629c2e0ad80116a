import { onScopeDispose, ref } from "vue";
import { asNow } from "./edition";
import { makeRoom } from "./players";
import { onOutOfSight } from "./sight";

export type PlayEnd = "ended" | "stopped" | "failed";

/**
 * Plays recordings, one at a time: a new one stops the one before. `play` answers when it is over, so what comes next
 * simply stands on the next line. Several addresses are played one after another.
 */
export function createPlayer() {
  const audio = new Audio();
  const playing = ref(false);
  /** How far the recording has come, in seconds. */
  const position = ref(0);
  let finish: ((how: PlayEnd) => void) | undefined;
  let begins: (() => void) | undefined;
  audio.addEventListener("ended", () => finish?.("ended"));
  audio.addEventListener("error", () => finish?.("failed"));
  audio.addEventListener("playing", () => begins?.());
  // A call or another app has taken the sound away, and may never give it back. Before each end comes a pause as well.
  audio.addEventListener("pause", () => audio.paused && !audio.ended && finish?.("stopped"));
  // Browsers tell it four times a second, and a word takes less than that.
  let watching: ReturnType<typeof setInterval> | undefined;

  function playOne(address: string, rate: number, volume: number) {
    return new Promise<PlayEnd>((resolve) => {
      const mine = (finish = (how: PlayEnd) => {
        finish = undefined;
        clearInterval(watching);
        playing.value = false;
        audio.pause();
        resolve(how);
      });
      playing.value = true;
      position.value = 0;
      watching = setInterval(() => (position.value = audio.currentTime), 40);
      audio.src = asNow(address);
      audio.volume = volume;
      audio.playbackRate = rate;
      // Before the first tap a browser refuses; a newer sound makes this one fail too, when it is over already.
      audio.play().catch(() => finish === mine && mine("failed"));
    });
  }

  /** `heard` is called with the number of each recording when it begins to sound. */
  async function play(
    addresses: string | string[],
    { rate = 1, volume = 1, heard }: { rate?: number; volume?: number; heard?: (index: number) => void } = {},
  ): Promise<PlayEnd> {
    finish?.("stopped");
    const leave = makeRoom();
    try {
      for (const [index, address] of [addresses].flat().entries()) {
        begins = () => heard?.(index);
        const how = address ? await playOne(address, rate, volume) : "ended";
        if (how !== "ended") return how;
      }
      return "ended";
    } finally {
      leave();
    }
  }

  /** The stretch of a recording between two moments, in seconds. */
  async function playPart(address: string, from: number, to: number, rate = 1): Promise<PlayEnd> {
    const ended = play(address, { rate });
    audio.currentTime = from;
    const mine = finish;
    const watching = setInterval(() => {
      if (finish !== mine) clearInterval(watching);
      else if (audio.currentTime >= to) finish?.("ended");
    }, 30);
    return ended.finally(() => clearInterval(watching));
  }

  return { playing, position, play, playPart, stop: () => finish?.("stopped") };
}

/** A player that falls silent when its page is left. */
export function usePlayer() {
  const player = createPlayer();
  onOutOfSight(player.stop);
  onScopeDispose(player.stop);
  return player;
}
