import { computed, ref, shallowRef } from "vue";
import { audioAwake, decoded, soundBuffer } from "./audioOut";
import { asNow } from "./edition";
import { evenVolume } from "./loudness";
import { createPlayer, type PlayEnd } from "./player";
import { remember } from "./remember";

/** A word of the spoken text: where it stands, and when it is heard, in seconds. */
export type SaidWord = { at: number; length: number; start: number; end: number };
type Clip = { buffer: AudioBuffer; volume: number; words: readonly SaidWord[] };

/** So many of the last ones. */
export const clipsKept = 60;
/** All that speech needs, in half the memory. */
const speechRate = 24_000;
// What was heard once sounds with the tap the next time.
const clips = remember(async (address: string): Promise<Clip> => {
  const answer = await fetch(asNow(address), { signal: AbortSignal.timeout(patienceMs) });
  const words = wordsIn(answer.headers.get("spoken-words"));
  const buffer = await decoded(answer, speechRate);
  return { buffer, words, volume: evenVolume(buffer.getChannelData(0), buffer.sampleRate) };
}, clipsKept);
const longestKept = 10;
/** Then another voice may speak. */
const patienceMs = 10_000;

/** The server tells with what it speaks when each word is heard. */
const wordsIn = (told: string | null) =>
  (JSON.parse(told ?? "[]") as number[][]).map(([at = 0, length = 0, start = 0, end = 0]): SaidWord => ({
    at,
    length,
    start,
    end,
  }));

/** A browser has six lines to a server. New recordings take a while, and answers and pictures want to pass. */
const mostAtOnce = 2;
let wanted: string[] = [];
let loading = 0;

/** Recordings that are wanted soon, so that no silence comes between them. */
export function prepareClips(addresses: readonly string[]) {
  wanted = [...addresses, ...wanted.filter((address) => !addresses.includes(address))];
  while (loading < mostAtOnce && wanted.length) void loadWanted();
}
async function loadWanted() {
  loading++;
  for (let next = wanted.shift(); next; next = wanted.shift()) await clips.get(next).catch(() => undefined); // whoever plays it finds out
  loading--;
}

const isOurs = (address: string) => new URL(address, location.href).origin === location.origin;
const longestWaitMs = 1000;

/** Plays words and sentences, one at a time and equally loud. For long recordings there is `createPlayer`. */
export function createClipPlayer() {
  /** How far the recording has come, in seconds. */
  const position = ref(0);
  /** For what a page may play but not read, and for another pace. */
  const player = createPlayer();
  const words = shallowRef<readonly SaidWord[]>([]);
  /** The word that is being said. */
  const word = computed(() =>
    position.value ? words.value.findLast(({ start }) => start <= position.value) : undefined,
  );
  let newest = 0;
  let sound: ReturnType<typeof soundBuffer> | undefined;
  let samples: Float32Array | undefined;

  function stop() {
    newest++;
    sound?.stop();
    sound = undefined;
    position.value = 0;
    words.value = [];
    player.stop();
  }

  /** `heard` is called when it begins to sound. */
  async function play(address: string, rate = 1, heard?: () => void): Promise<PlayEnd> {
    stop();
    const mine = newest;
    if (rate !== 1 && !isOurs(address)) return player.play(address, { rate, heard });
    let clip: Clip;
    try {
      clip = await clips.get(address);
      // Nobody has touched the page yet, and by the time she does this belongs to nothing any more.
      await Promise.race([audioAwake(), new Promise((_, refuse) => setTimeout(refuse, longestWaitMs))]);
    } catch {
      if (mine !== newest) return "stopped";
      return isOurs(address) ? "failed" : player.play(address, { heard });
    }
    if (mine !== newest) return "stopped";
    words.value = clip.words;
    const watching = setInterval(() => (position.value = sound?.heard() ?? player.position.value), 40);
    let how: PlayEnd = "failed";
    // Another pace is the player's matter: it keeps the voice as high as it is.
    if (rate !== 1) how = await player.play(address, { rate, volume: Math.min(1, clip.volume), heard });
    // Phones refuse a player that no finger has started. Then it is heard at its own pace.
    if (how === "failed" && mine === newest) {
      sound = soundBuffer(clip.buffer, clip.volume, true);
      samples = clip.buffer.getChannelData(0);
      heard?.();
      await sound.ended;
      how = "ended";
    }
    clearInterval(watching);
    // What was made for this moment isn't said again.
    if (clip.buffer.duration > longestKept || address.startsWith("data:")) clips.forget(address);
    if (mine !== newest) return "stopped";
    words.value = [];
    return how;
  }

  /** How loud it is just now, from 0 to 1, for a mouth that moves along. */
  function loudness() {
    if (player.playing.value) return 0.5 + 0.3 * Math.sin(26 * player.position.value); // nobody can listen in there
    if (!sound || !samples) return 0;
    const from = Math.floor(sound.heard() * speechRate);
    const now = samples.subarray(Math.max(0, from), Math.max(0, from + speechRate / 50));
    return Math.min(1, 5 * Math.sqrt(now.reduce((sum, sample) => sum + sample * sample, 0) / (now.length || 1)));
  }

  return { position, word, play, stop, loudness };
}
