import { createShortSound, type ShortSound, type SoundName } from "../../../platform/sounds";

type GameSoundEffect = {
  file: SoundName;
  volume: number;
  /** Higher wins. */
  priority: number;
  /** How long, in ms, a cue of lower priority keeps quiet. */
  duration: number;
};

export const GAME_SOUND_EFFECTS = {
  select: { file: "tap", volume: 0.12, priority: 0, duration: 215 },
  deal: { file: "page", volume: 0.24, priority: 1, duration: 600 },
  match: { file: "lowScore", volume: 0.28, priority: 2, duration: 565 },
  matchCelebrate: { file: "highScore", volume: 0.28, priority: 2, duration: 845 },
  wrong: { file: "miss", volume: 0.2, priority: 2, duration: 735 },
  hint: { file: "ding", volume: 0.2, priority: 1, duration: 785 },
  tidy: { file: "unit", volume: 0.22, priority: 1, duration: 290 },
  collect: { file: "card", volume: 0.22, priority: 1, duration: 340 },
  win: { file: "highScore", volume: 0.32, priority: 3, duration: 845 },
  lose: { file: "miss", volume: 0.23, priority: 3, duration: 735 },
} as const satisfies Record<string, GameSoundEffect>;
export type GameCue = keyof typeof GAME_SOUND_EFFECTS;

const againMs = 100;
/** Our recordings are soft already: this share of the table is as loud as they are. */
const fullVolume = 0.3;

/** One cue at a time. The same one doesn't stutter, and what matters less waits for what matters more to be heard. */
export function createGameSoundPlayer(makeSound: () => ShortSound = createShortSound, clock: () => number = Date.now) {
  let sound: ShortSound | undefined;
  let suspended = false;
  let destroyed = false;
  let last: GameCue | "" = "";
  let lastStart = -Infinity;
  let busyUntil = 0;
  let busyPriority = -1;

  /** False when it would only clutter the sound. `pitch` 2 is an octave higher. */
  function play(cue: GameCue, pitch = 1): boolean {
    const { file, volume, priority, duration } = GAME_SOUND_EFFECTS[cue];
    if (destroyed || suspended) return false;
    const now = clock();
    if ((cue === last && now - lastStart < againMs) || (now < busyUntil && priority < busyPriority)) return false;
    sound ??= makeSound();
    sound.play(file, volume / fullVolume, pitch);
    last = cue;
    lastStart = now;
    busyPriority = priority;
    busyUntil = now + duration;
    return true;
  }
  function stop() {
    busyUntil = 0;
    busyPriority = -1;
    last = "";
    sound?.stop();
  }
  function suspend() {
    suspended = true;
    stop();
  }
  const resume = () => void (suspended = false);
  function destroy() {
    destroyed = true;
    stop();
  }
  return { play, stop, suspend, resume, destroy };
}

/** Each success of a chain is a note higher, up to an octave. */
const scale = [1, 9 / 8, 5 / 4, 3 / 2, 5 / 3, 2];
export const pitchOfChain = (length: number) => scale[Math.min(Math.max(length, 1), scale.length) - 1]!;
