import { ref } from "vue";
import { backgroundAudio } from "../backgroundAudio";
import { isReachable } from "../network";
import { isRoomMade } from "../players";
import { createCounter } from "./counter";
import { createReel, type Reel, type Samples } from "./reel";
import { createSleepTimer } from "./sleepTimer";
import { createSupply, samplesOf, type Failed, type Programme, type Sound } from "./supply";

type Listener = {
  /** The programme is over. */
  ended?: () => void;
  /** The time to sleep has come. */
  slept?: () => void;
  previous?: () => void;
  next?: () => void;
  /** Each second: how many seconds of speech, without the rests, have been heard since `play`. */
  heard?: (seconds: number, rate: number) => void;
  /** There is no network. What was heard last goes round meanwhile, if it is anything. */
  waits?: (repeats: boolean) => void;
  /** What is said then: whoever listens doesn't look. */
  waitingNotice?: Sound;
  failed?: Failed;
  /** The programme itself can't go on. */
  broke?: (error: unknown) => void;
};

type Run = {
  supply: ReturnType<typeof createSupply>;
  heardBefore: number;
  /** How many reels of silence have filled the gap so far. */
  silences: number;
  /** There is no network, and she has heard of it. */
  isLost: boolean;
  isTold: boolean;
  /** The last minutes, which go round while nothing else can be had. */
  heard: Reel[];
  isRepeating: boolean;
};
const reelsToRepeat = 10;

const stuckMs = 20_000;
const tickMs = 50;
/** A short gap needs no words. */
const shortSilence = 3;
const longSilence = 15;

/**
 * Plays a programme with the phone in a pocket. Timers are held back there, so the sound itself keeps the time: words
 * and the silence between them are joined to reels of half a minute, and one reel follows the other. What shall happen
 * with a sound is told when it is heard, or a moment later.
 */
export function createHandsFree(listener: Listener) {
  const player = backgroundAudio;
  /** The learner wants to listen. A call may keep her from it. */
  const playing = ref(false);
  const sleep = createSleepTimer(() => {
    stop();
    listener.slept?.();
  });
  const { count, hurry } = createCounter(listener.heard);
  let rate = 1;
  let run: Run | undefined;
  let reel: Reel | undefined;
  let address = "";
  let nextMark = 0;
  let notice: Samples | undefined;
  let closed = false;

  /* What is heard */

  /** When the end falls into a reel, it is cut there and needs no clock. */
  const untilSleep = () => sleep.secondsLeft() * rate;

  const isOurs = () => address !== "" && player.getSrc() === address;

  function load(file: Blob, from = 0) {
    const old = address;
    address = URL.createObjectURL(file);
    player.setStartTime(from);
    player.setSrc(address);
    player.setPlaybackRate(rate);
    player.play();
    if (old) URL.revokeObjectURL(old);
    movedAt = Date.now();
  }
  function playReel(from = 0) {
    if (sleep.isTime()) return;
    nextMark = reel!.marks.findIndex(({ at }) => at >= from);
    if (nextMark < 0) nextMark = reel!.marks.length;
    load(reel!.file(from + untilSleep()), from);
  }
  function playNext(mine: Run) {
    mine.heardBefore += reel?.sounded(Infinity) ?? 0;
    reel = mine.supply.next();
    stuck = 0;
    mine.isRepeating = false;
    if (reel) {
      mine.silences = 0;
      mine.isTold = false;
      mine.heard = [...mine.heard, reel].slice(-reelsToRepeat);
      return playReel();
    }
    if (!mine.supply.isComplete())
      return mine.isLost && mine.isTold && mine.heard.length ? repeat(mine) : playSilence(mine);
    stop();
    listener.ended?.();
  }
  function repeat(mine: Run) {
    mine.isRepeating = true;
    void isReachable().then((is) => (mine.isLost = !is));
    reel = mine.heard.shift()!;
    mine.heard.push(reel);
    playReel();
  }
  /** Only a phone that plays something lets the app go on in a pocket. */
  function playSilence(mine: Run) {
    if (sleep.isTime()) return;
    mine.silences++;
    void isReachable().then((is) => (mine.isLost = !is));
    const silence = createReel();
    if (mine.isLost && !mine.isTold) {
      mine.isTold = true;
      if (notice) silence.sound(notice);
      listener.waits?.(mine.heard.length > 0);
    }
    silence.rest((mine.silences === 1 || mine.heard.length ? shortSilence : longSilence) * rate);
    load(silence.file(untilSleep()));
  }

  let movedAt = 0;
  let movedTo = 0;
  let stuck = 0;
  function follow(until = player.getCurrentTime()) {
    if (playing.value && !isOurs()) return lose();
    if (!reel || !run || !playing.value || sleep.isTime()) return;
    const { marks } = reel;
    const isDue = () => nextMark < marks.length && marks[nextMark]!.at <= until + 0.02;
    const begins = isDue();
    // What was heard until here belongs to the word before; the next look counts for the new one.
    if (begins) hurry();
    if (!player.getPaused()) count(run.heardBefore, reel, until, rate);
    if (begins) hurry();
    while (isDue()) {
      marks[nextMark++]!.begins();
      if (!reel) return; // that was the wish to stop
    }
    if (until !== movedTo || player.getPaused()) {
      [movedTo, movedAt] = [until, Date.now()];
    } else if (Date.now() - movedAt > stuckMs) fail("audio watchdog timeout");
  }
  /** Something is wrong with the player, not with what it plays: once more, then on with the next reel. */
  function fail(reason: unknown) {
    if (!run || !playing.value) return;
    movedAt = Date.now();
    listener.failed?.(stuck ? "audio-skipped" : "audio-retry", address, reason);
    if (!reel || stuck++) playNext(run);
    else playReel(movedTo);
  }

  /* What the learner wants */

  function endRun() {
    run?.supply.end();
    run = reel = undefined;
  }
  /**
   * Instead of what was playing. In the tap that asked for it, or a phone may refuse. With `starts` false it is made
   * ready, and waits for `resume` or the lock screen.
   */
  function play(programme: Programme, atRate: number, starts = true) {
    if (closed) return; // what was loading when she left
    endRun();
    connect();
    rate = atRate;
    const mine: Run = {
      supply: createSupply({
        rate: () => rate,
        arrived: () => playing.value && !mine.isRepeating && playNext(mine),
        failed: listener.failed,
      }),
      heardBefore: 0,
      silences: 0,
      isLost: false,
      isTold: false,
      heard: [],
      isRepeating: false,
    };
    run = mine;
    playing.value = starts;
    if (starts) playSilence(mine);
    else pausePlaying();
    mine.supply.fill(programme).catch((error: unknown) => {
      if (mine.supply.isOver()) return;
      stop();
      listener.broke?.(error);
    });
    if (!notice && listener.waitingNotice)
      void samplesOf(listener.waitingNotice, mine.supply.isOver, listener.failed).then(
        (samples) => (notice ??= samples),
      );
  }
  function pausePlaying() {
    playing.value = false;
    if (isOurs()) player.pause();
  }
  /** Another page has taken the player. What was heard here waits until the learner asks for it. */
  function lose() {
    playing.value = false;
    disconnect();
  }
  /** From the beginning of what was heard last. False when there is nothing to go on with. */
  function resume() {
    if (!run) return false;
    const position = isOurs() ? player.getCurrentTime() : movedTo;
    connect();
    playing.value = true;
    if (reel) playReel(reel.startBefore(position));
    else playNext(run);
    return true;
  }
  function stop() {
    endRun();
    playing.value = false;
    if (isOurs()) player.stop();
  }

  /* The player belongs to whoever has connected last. */

  let leave: (() => void)[] = [];
  let ticking: ReturnType<typeof setInterval> | undefined;
  function connect() {
    disconnect();
    leave = [
      player.onCanplay(() => undefined),
      player.onStop(() => undefined),
      player.onPlay(() => {
        if (!run || playing.value || !isOurs()) return;
        playing.value = true; // she did so on the lock screen
        if (!reel) playNext(run);
      }),
      // A call isn't the learner's wish: the phone, or coming back to the page, lets it go on.
      player.onPause((wasAsked) => {
        if (wasAsked && player.getPaused()) playing.value = false;
      }),
      player.onTimeUpdate(() => follow()),
      player.onEnded(() => {
        if (!run || !playing.value) return;
        if (reel) follow(sleep.at.value === undefined ? Infinity : player.getDuration());
        if (run && !sleep.isTime()) playNext(run);
      }),
      player.onError((message) => fail(message)),
      player.onPrev(() => listener.previous?.()),
      player.onNext(() => listener.next?.()),
    ];
    ticking = setInterval(follow, tickMs);
  }
  function disconnect() {
    clearInterval(ticking);
    for (const off of leave.reverse()) off();
    leave = [];
  }

  return {
    playing,
    sleepAt: sleep.at,
    play,
    pause: pausePlaying,
    resume,
    stop,
    sleepIn(minutes: number) {
      sleep.set(minutes);
      // What was cut for the old end is heard on.
      if (reel && playing.value && isOurs() && player.getDuration() < reel.seconds() - 0.1)
        playReel(player.getCurrentTime());
    },
    /** At once for what is heard; the rests were made for the rate that `play` was given. */
    setRate(wanted: number) {
      player.setPlaybackRate((rate = wanted));
    },
    /** The learner is back: what a call has interrupted goes on. */
    wake() {
      if (!sleep.isTime() && run && playing.value && isOurs() && player.getPaused() && !isRoomMade()) player.play();
    },
    close() {
      closed = true;
      sleep.set(0);
      stop();
      disconnect();
      if (address) URL.revokeObjectURL(address);
      address = "";
    },
  };
}
