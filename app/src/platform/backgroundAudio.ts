import { handedTo, openBackgroundPlayer, type Cover, type PlayerEvents, type SystemPlayer } from "./systemPlayer";

type Handlers = Partial<PlayerEvents>;
/** Hears every event of the player, and when somebody else has taken it over. */
type Owner = Handlers & { interrupted?: () => void };

export function createBackgroundAudio(open: typeof openBackgroundPlayer) {
  let manager: SystemPlayer | undefined;
  let sourceGeneration = 0;
  const slots: Handlers = {};
  let exclusiveOwner: { handlers: Owner } | undefined;
  let ownerActing = false;

  function initContext() {
    manager ??= open((name, ...about) => handedTo(exclusiveOwner?.handlers ?? slots)(name, ...about));
    return manager;
  }

  function interrupt() {
    if (ownerActing || !exclusiveOwner) return;
    const { handlers } = exclusiveOwner;
    exclusiveOwner = undefined;
    handlers.interrupted?.();
  }

  /** One handler for each event: whoever registers last hears it. Answers with how to leave again. */
  const slot =
    <Name extends keyof PlayerEvents>(name: Name) =>
    (handler: PlayerEvents[Name]) => {
      slots[name] = handler;
      return () => {
        if (slots[name] === handler) delete slots[name];
      };
    };

  const command = (run: (player: SystemPlayer) => void) => () => {
    interrupt();
    if (manager) run(manager);
  };

  const backgroundAudio = {
    initContext,
    setSrc(src: string) {
      sourceGeneration++;
      interrupt();
      const player = initContext();
      if (player) player.src = src;
    },
    getSrc: () => initContext()?.src ?? "",
    /** Rises with each source, so that its owner can tell late news of an older one. */
    getSourceGeneration: () => sourceGeneration,
    setPlaybackRate(rate: number) {
      const player = initContext();
      if (player) player.playbackRate = rate;
    },
    getPlaybackRate: () => initContext()?.playbackRate ?? 1,
    getCurrentTime: () => initContext()?.currentTime ?? 0,
    getDuration: () => initContext()?.duration ?? 0,
    getPaused: () => initContext()?.paused ?? false,
    setTitle: (title: string) => initContext()?.show({ title }),
    setSinger: (singer: string) => initContext()?.show({ singer }),
    setEpname: (epname: string) => initContext()?.show({ epname }),
    setCoverImgUrl: (coverImgUrl: string) => initContext()?.show({ coverImgUrl }),
    /** Where the next source begins. */
    setStartTime(seconds: number) {
      const player = initContext();
      if (player) player.startTime = seconds;
    },
    play: command((player) => player.play()),
    pause: command((player) => player.pause()),
    stop: command((player) => player.stop()),
    seek: (seconds: number) => command((player) => player.seek(seconds))(),
    onCanplay: slot("canplay"),
    onPlay: slot("play"),
    onPause: slot("pause"),
    onStop: slot("stop"),
    onEnded: slot("ended"),
    onTimeUpdate: slot("timeUpdate"),
    onError: slot("error"),
    /** The keys of the lock screen. */
    onPrev: slot("prev"),
    onNext: slot("next"),
  };

  /** The player for one alone, until it lets go or anybody else gives the player a command. */
  function acquireAudio(handlers: Owner) {
    sourceGeneration++;
    interrupt();
    const player = initContext();
    if (!player) throw new Error("Audio playback unavailable");
    const me = (exclusiveOwner = { handlers });

    /** False, and nothing happens, once somebody else has taken the player. */
    function asOwner(act: () => void) {
      if (exclusiveOwner !== me) return false;
      const before = ownerActing;
      ownerActing = true;
      try {
        act();
      } finally {
        ownerActing = before;
      }
      return true;
    }

    return {
      /** `cover` is what the lock screen shows meanwhile. */
      load: (src: string, cover: Cover, startTime = 0) =>
        asOwner(() => {
          const start = Math.max(0, startTime);
          player.show(cover);
          player.playbackRate = 1;
          if (player.src === src) player.seek(start);
          else {
            player.startTime = start;
            backgroundAudio.setSrc(src);
          }
          player.play();
        }),
      /** The sound goes on, and the lock screen says what it has come to. */
      rename: (title: string) => asOwner(() => player.show({ title })),
      play: () => asOwner(() => player.play()),
      pause: () => asOwner(() => player.pause()),
      restart: () =>
        asOwner(() => {
          player.seek(0);
          player.play();
        }),
      seek: (seconds: number) => asOwner(() => player.seek(Math.max(0, seconds))),
      getCurrentTime: backgroundAudio.getCurrentTime,
      getDuration: backgroundAudio.getDuration,
      getSrc: backgroundAudio.getSrc,
      release() {
        const released = asOwner(() => {
          me.handlers = {};
          player.stop();
        });
        if (released) exclusiveOwner = undefined;
      },
    };
  }

  return { backgroundAudio, acquireAudio };
}

/**
 * The phone's one player for long sound: it goes on with the screen off, and shows on the lock screen. Every part of
 * the app that plays more than a word shares it.
 */
export const { backgroundAudio, acquireAudio } = createBackgroundAudio(openBackgroundPlayer);
