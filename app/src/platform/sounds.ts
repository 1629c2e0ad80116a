import { audioAwake, decoded, soundBuffer } from "./audioOut";

export type SoundName =
  | "tap"
  | "page"
  | "unit"
  | "right"
  | "wrong"
  | "key"
  | "delete"
  | "refused"
  | "ding"
  | "quack"
  | "lowScore"
  | "highScore"
  | "card"
  | "hit"
  | "miss"
  | "defeated";

const files = import.meta.glob<string>("../../art/sounds/*.wav", {
  query: "?url&no-inline",
  import: "default",
  eager: true,
});

const fileOf = (name: SoundName) => files[`../../art/sounds/${name}.wav`]!;

const loaded = new Map<string, Promise<AudioBuffer>>();

/** Each is fetched when it is first heard. */
function bufferOf(file: string) {
  const known = loaded.get(file);
  if (known) return known;
  const loading = fetch(file).then(decoded);
  loaded.set(file, loading);
  loading.catch(() => loaded.delete(file));
  return loading;
}

/** Fetched ahead, they sound with the first tap. */
export const prepareSounds = (...names: SoundName[]) => prepareSoundFiles(...names.map(fileOf));
export function prepareSoundFiles(...wanted: string[]) {
  for (const file of wanted) bufferOf(file).catch(() => undefined); // tried again when it is wanted
}

/** A short sound of the interface. It never fails: a browser that isn't allowed to make a sound yet stays silent. */
export const playSound = (name: SoundName, volume = 1) => playSoundFile(fileOf(name), volume);
/** The same for a sound that only one page has. */
export function playSoundFile(file: string, volume = 1) {
  void sound(file, volume).catch((error: unknown) => console.warn(`no sound "${file}"`, error));
}

/** Nothing comes of a sound that is no longer wanted when it is ready. `pitch` 2 is an octave higher. */
async function sound(file: string, volume: number, pitch = 1, isWanted = () => true) {
  const asked = performance.now();
  await audioAwake();
  const buffer = await bufferOf(file);
  // What comes that late belongs to nothing any more.
  if (performance.now() - asked < 600 && isWanted()) return soundBuffer(buffer, volume, false, { playbackRate: pitch });
}

/** Short sounds that follow each other: a new one cuts the one before, and `stop` silences it. */
export function createShortSound() {
  let current: ReturnType<typeof sound> | undefined;
  function stop() {
    current?.then((heard) => heard?.stop()).catch(() => undefined); // it never began
    current = undefined;
  }
  function play(name: SoundName, volume = 1, pitch = 1) {
    stop();
    const mine: typeof current = sound(fileOf(name), volume, pitch, () => mine === current);
    current = mine;
    mine.catch((error: unknown) => console.warn(`no sound "${name}"`, error));
  }
  return { play, stop };
}
export type ShortSound = ReturnType<typeof createShortSound>;
