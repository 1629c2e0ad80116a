import { ref } from "vue";
import { audioAwake, decoded, soundBuffer } from "./audioOut";
import { evenVolume } from "./loudness";
import { createPlayer, type PlayEnd } from "./player";
import { remember } from "./remember";

type Clip = { buffer: AudioBuffer; volume: number };

/** All that speech needs, in half the memory. */
const speechRate = 24_000;
// What was heard once sounds with the tap the next time.
const clips = remember(async (address: string): Promise<Clip> => {
  const buffer = await decoded(await fetch(address), speechRate);
  return { buffer, volume: evenVolume(buffer.getChannelData(0), buffer.sampleRate) };
}, 60);
const longestKept = 10;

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
  /** For what a page may play but not read. */
  const player = createPlayer();
  let newest = 0;
  let sound: ReturnType<typeof soundBuffer> | undefined;

  function stop() {
    newest++;
    sound?.stop();
    sound = undefined;
    position.value = 0;
    player.stop();
  }

  /** `heard` is called when it begins to sound. */
  async function play(address: string, rate = 1, heard?: () => void): Promise<PlayEnd> {
    stop();
    if (rate !== 1) return player.play(address, { rate, heard }); // it keeps the voice as high as it is
    const mine = newest;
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
    const mySound = (sound = soundBuffer(clip.buffer, clip.volume, true));
    heard?.();
    const watching = setInterval(() => (position.value = mySound.heard()), 40);
    await mySound.ended;
    if (clip.buffer.duration > longestKept) clips.forget(address);
    clearInterval(watching);
    return mine === newest ? "ended" : "stopped";
  }

  return { position, play, stop };
}
