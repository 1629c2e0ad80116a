import { joinPlayers, pauseOthers, type OpenPlayer } from "./players";
import { inScript } from "./script";

/** `pause` says whether somebody asked for it: the learner on the lock screen, or the app. A call asks nobody. */
export type PlayerEvents = {
  canplay: () => void;
  play: () => void;
  pause: (wasAsked: boolean) => void;
  stop: () => void;
  ended: () => void;
  timeUpdate: () => void;
  /** Nothing comes for want of data; `sounds` says that it does again. */
  waiting: () => void;
  sounds: () => void;
  error: (message: string, code: number) => void;
  prev: () => void;
  next: () => void;
};
/** What the lock screen shows. */
export type Cover = { title: string; singer: string; epname: string; coverImgUrl: string };

/** An element that sounds, with the keys of the lock screen: the film of a page, or what goes on with the screen off. */
export type SystemPlayer = OpenPlayer & {
  src: string;
  playbackRate: number;
  /** Where the next source begins, in seconds. */
  startTime: number;
  readonly currentTime: number;
  readonly duration: number;
  readonly paused: boolean;
  /** On its way to another place: until it is there, nothing sounds and `currentTime` says where it will be. */
  readonly isSeeking: boolean;
  /** It could sound now. */
  readonly isReady: boolean;
  /** How far the recording has come over the network. */
  readonly loadedTo: number;
  play: () => void;
  stop: () => void;
  seek: (seconds: number) => void;
  show: (cover: Partial<Cover>) => void;
  /** For an element that leaves with its page. */
  close: () => void;
};

type Tell = <Name extends keyof PlayerEvents>(name: Name, ...about: Parameters<PlayerEvents[Name]>) => void;

const silence = "data:audio/wav;base64,UklGRiYAAABXQVZFZm10IBAAAAABAAEAgD4AAAB9AAACABAAZGF0YQIAAAAAAA==";
let element: HTMLAudioElement | undefined;
/** The one that lives as long as the app. */
const theElement = () => (element ??= new Audio());
/** Whose title stands on the lock screen, and whom its keys obey. */
let shown: SystemPlayer | undefined;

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

export const openBackgroundPlayer = (tell: Tell) =>
  typeof Audio === "undefined" ? undefined : openSystemPlayer(theElement(), tell);

/** An owner who is the same for good, as `tell`. */
export const handedTo =
  (handlers: Partial<PlayerEvents>): Tell =>
  (name, ...about) =>
    (handlers[name] as ((...about: unknown[]) => void) | undefined)?.(...about);

/** Tells each event to `tell`. When it begins to play, every other player of the app is paused. */
export function openSystemPlayer(audio: HTMLMediaElement, tell: Tell): SystemPlayer {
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
    pauseOthers(me);
    showOnLockScreen();
    if (lockScreen) lockScreen.playbackState = "playing";
    tell("play");
  });
  heard("pause", () => {
    if (audio.ended) return;
    // After a stop there is nothing to go on with.
    if (lockScreen && shown === me) lockScreen.playbackState = "paused";
    tell("pause", wasAsked);
    wasAsked = false;
  });
  heard("ended", () => {
    tell("ended");
    // Unless its owner has gone on with something else, its key plays it again.
    if (lockScreen && shown === me && audio.ended) lockScreen.playbackState = "paused";
  });
  heard("timeupdate", () => tell("timeUpdate"));
  heard("waiting", () => tell("waiting"));
  heard("playing", () => tell("sounds"));
  heard("error", () => tell("error", audio.error?.message ?? "", audio.error?.code ?? 0));

  function play() {
    givesWay = false;
    if (!source) return;
    // What has failed stays silent until it is loaded anew.
    if (audio.error) {
      startTime ||= audio.currentTime;
      audio.load();
    }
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
    clearLockScreen();
    tell("stop");
  }

  const keys: { action: MediaSessionAction; run: () => void }[] = [
    { action: "play", run: play },
    { action: "pause", run: pause },
    { action: "previoustrack", run: () => tell("prev") },
    { action: "nexttrack", run: () => tell("next") },
  ];
  function clearLockScreen() {
    if (!lockScreen || shown !== me) return;
    shown = undefined;
    lockScreen.metadata = null;
    lockScreen.playbackState = "none";
    for (const key of keys) lockScreen.setActionHandler(key.action, null);
  }
  function showOnLockScreen() {
    if (!lockScreen) return;
    shown = me;
    const { title, singer, epname, coverImgUrl } = cover;
    lockScreen.metadata = new MediaMetadata({
      title: inScript(title),
      artist: inScript(singer),
      album: inScript(epname),
      artwork: coverImgUrl ? [{ src: coverImgUrl }] : [],
    });
    for (const { action, run } of keys) lockScreen.setActionHandler(action, run);
  }

  const me: SystemPlayer = {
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
      return startTime || (source ? audio.currentTime : 0);
    },
    get duration() {
      return source && Number.isFinite(audio.duration) ? audio.duration : 0;
    },
    get paused() {
      return audio.paused;
    },
    get isSeeking() {
      return audio.seeking || startTime > 0;
    },
    play,
    pause,
    stop,
    get isReady() {
      return audio.readyState >= HTMLMediaElement.HAVE_FUTURE_DATA;
    },
    get loadedTo() {
      return audio.buffered.length ? audio.buffered.end(audio.buffered.length - 1) : 0;
    },
    seek(seconds) {
      if (audio.readyState === HTMLMediaElement.HAVE_NOTHING) startTime = seconds;
      else audio.currentTime = seconds;
    },
    giveWay() {
      if (audio.paused || !source) return;
      givesWay = true;
      audio.pause();
    },
    goOn: () => givesWay && play(),
    show(texts) {
      Object.assign(cover, texts);
      if (!audio.paused && source) showOnLockScreen();
    },
    close() {
      leave();
      stop();
      source = "";
    },
  };
  const leave = joinPlayers(me);
  return me;
}
