import { joinPlayers } from "./players";

/**
 * A tune that plays over and over while a page is open. Each address has its own loudness, since some phones let no page
 * change it; another address goes on where the last one was.
 */
export function createLoop(changed: (isPlaying: boolean) => void = () => undefined) {
  const audio = new Audio();
  audio.loop = true;
  audio.preload = "none";
  /** Somebody speaks meanwhile, or listens. */
  let [isWanted, isWaiting] = [false, false];
  let tune: string | undefined;
  let goOnAt = 0;

  audio.addEventListener("loadedmetadata", () => {
    if (goOnAt > 0 && goOnAt < audio.duration) audio.currentTime = goOnAt;
    goOnAt = 0;
  });
  audio.addEventListener("playing", () => changed(true));
  audio.addEventListener("pause", () => changed(false));

  function sound() {
    // Before the first tap browsers refuse.
    if (isWanted && !isWaiting && audio.paused) audio.play().catch(() => undefined);
  }
  function pause() {
    isWanted = false;
    audio.pause();
  }
  const leave = joinPlayers({
    pause,
    giveWay() {
      isWaiting = true;
      audio.pause();
    },
    goOn() {
      isWaiting = false;
      sound();
    },
  });

  return {
    /** Asked again, it tries again: with a tap it may. `failed` is told when this tune can't be had. */
    play(address: string, failed?: () => void) {
      isWanted = true;
      audio.onerror = () => failed?.();
      if (address !== tune) {
        goOnAt ||= audio.currentTime;
        audio.src = tune = address;
      }
      sound();
    },
    pause,
    close() {
      leave();
      pause();
      audio.removeAttribute("src");
    },
  };
}
