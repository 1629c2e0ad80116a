import { inScript } from "./script";

/** `pause` says whether somebody asked for it: the learner on the lock screen, or the app. A call asks nobody. */
export type PlayerEvents = {
  canplay: () => void;
  play: () => void;
  pause: (wasAsked: boolean) => void;
  stop: () => void;
  ended: () => void;
  timeUpdate: () => void;
  error: (message: string, code: number) => void;
  prev: () => void;
  next: () => void;
};
/** What the lock screen shows. */
type Cover = { title: string; singer: string; epname: string; coverImgUrl: string };

/** The phone's one player for what goes on while its screen is off. */
export type SystemPlayer = {
  src: string;
  playbackRate: number;
  /** Where the next source begins, in seconds. */
  startTime: number;
  readonly currentTime: number;
  readonly duration: number;
  readonly paused: boolean;
  play: () => void;
  pause: () => void;
  stop: () => void;
  seek: (seconds: number) => void;
  /** Somebody else must be heard for a moment, and after that `goOn` plays again, unless it was paused meanwhile. */
  giveWay: () => void;
  goOn: () => void;
  show: (cover: Partial<Cover>) => void;
};

type Tell = <Name extends keyof PlayerEvents>(name: Name, ...about: Parameters<PlayerEvents[Name]>) => void;

const silence = "data:audio/wav;base64,UklGRiYAAABXQVZFZm10IBAAAAABAAEAgD4AAAB9AAACABAAZGF0YQIAAAAAAA==";
let element: HTMLAudioElement | undefined;
const theElement = () => (element ??= new Audio());

/**
 * To be called in the tap that leads to something to hear: phones let a player begin by itself only after it has
 * played while a finger was on the page.
 */
export function wakePlayer() {
  const audio = theElement();
  if (audio.src) return;
  audio.src = silence;
  audio.play().catch(() => undefined); // then the learner will have to tap "play"
}

/** Tells each event to `tell`. */
export function openSystemPlayer(tell: Tell): SystemPlayer | undefined {
  if (typeof Audio === "undefined") return undefined;
  const audio = theElement();
  const lockScreen = (navigator as { mediaSession?: MediaSession }).mediaSession;
  let source = "";
  let rate = 1;
  let startTime = 0;
  let isNew = false;
  let wasAsked = false;
  let givesWay = false;
  const cover: Cover = { title: "", singer: "", epname: "", coverImgUrl: "" };

  const heard = (event: keyof HTMLMediaElementEventMap, run: () => void) =>
    audio.addEventListener(event, () => source && run());
  heard("loadedmetadata", () => {
    if (startTime > 0) audio.currentTime = startTime;
    startTime = 0;
  });
  heard("canplay", () => {
    if (!isNew) return; // it comes after each jump too
    isNew = false;
    tell("canplay");
  });
  heard("play", () => {
    if (lockScreen) lockScreen.playbackState = "playing";
    tell("play");
  });
  heard("pause", () => {
    if (audio.ended) return;
    // After a stop there is nothing to go on with.
    if (lockScreen?.metadata) lockScreen.playbackState = "paused";
    tell("pause", wasAsked);
    wasAsked = false;
  });
  heard("ended", () => tell("ended"));
  heard("timeupdate", () => tell("timeUpdate"));
  heard("error", () => tell("error", audio.error?.message ?? "", audio.error?.code ?? 0));

  function play() {
    givesWay = false;
    if (!source) return;
    showOnLockScreen();
    audio.play().catch((error: unknown) => {
      // Before the first tap the browser refuses. A newer source ends the wait for the one before; that is no failure.
      if (error instanceof Error && error.name === "NotAllowedError") tell("pause", true);
    });
  }
  function pause() {
    givesWay = false;
    if (audio.paused) return;
    wasAsked = true;
    audio.pause();
  }
  function stop() {
    pause();
    if (source) audio.currentTime = 0;
    if (lockScreen) {
      lockScreen.metadata = null;
      lockScreen.playbackState = "none";
      for (const key of keys) lockScreen.setActionHandler(key.action, null);
    }
    tell("stop");
  }

  const keys: { action: MediaSessionAction; run: () => void }[] = [
    { action: "play", run: play },
    { action: "pause", run: pause },
    { action: "previoustrack", run: () => tell("prev") },
    { action: "nexttrack", run: () => tell("next") },
  ];
  function showOnLockScreen() {
    if (!lockScreen) return;
    const { title, singer, epname, coverImgUrl } = cover;
    lockScreen.metadata = new MediaMetadata({
      title: inScript(title),
      artist: inScript(singer),
      album: inScript(epname),
      artwork: coverImgUrl ? [{ src: coverImgUrl, sizes: "192x192", type: "image/png" }] : [],
    });
    for (const { action, run } of keys) lockScreen.setActionHandler(action, run);
  }

  return {
    get src() {
      return source;
    },
    set src(address) {
      source = address;
      isNew = true;
      givesWay = false;
      if (address) audio.src = address;
      else audio.removeAttribute("src");
      audio.load();
      audio.defaultPlaybackRate = audio.playbackRate = rate;
    },
    get playbackRate() {
      return rate;
    },
    set playbackRate(wanted) {
      rate = wanted;
      audio.defaultPlaybackRate = audio.playbackRate = wanted;
    },
    get startTime() {
      return startTime;
    },
    set startTime(seconds) {
      startTime = seconds;
    },
    get currentTime() {
      return source ? audio.currentTime : 0;
    },
    get duration() {
      return source && Number.isFinite(audio.duration) ? audio.duration : 0;
    },
    get paused() {
      return audio.paused;
    },
    play,
    pause,
    stop,
    seek: (seconds) => void (audio.currentTime = seconds),
    giveWay() {
      if (audio.paused || !source) return;
      givesWay = true;
      audio.pause();
    },
    goOn: () => givesWay && play(),
    show(shown) {
      Object.assign(cover, shown);
      if (!audio.paused && source) showOnLockScreen();
    },
  };
}
