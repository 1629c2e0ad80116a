import tune from "../../art/sounds/music.mp3?url";
import { audioAwake, decoded, soundBuffer } from "./audioOut";

/** The file holds a little more than one round of the tune, so that it closes without a gap. In seconds. */
const round = { start: 1, length: 32 };

let loaded: Promise<AudioBuffer> | undefined;

/** The games' music, over and over. It has a loudness of its own even where a phone's players have none. */
export function createMusic(volume: number) {
  let playing: { sound?: ReturnType<typeof soundBuffer> } | undefined;
  let heard = 0;

  async function begin(mine: NonNullable<typeof playing>) {
    await audioAwake();
    const buffer = await (loaded ??= fetch(tune).then((answer) => decoded(answer, 24_000)));
    if (mine !== playing) return;
    const { start: loopStart, length } = round;
    const loop = { loop: true, loopStart, loopEnd: loopStart + length, from: loopStart + heard };
    mine.sound = soundBuffer(buffer, volume, false, loop);
  }

  /** Goes on where it was paused. */
  function play() {
    if (playing) return;
    const mine = (playing = {});
    begin(mine).catch((error: unknown) => {
      console.warn("no music", error);
      loaded = undefined;
      if (mine === playing) playing = undefined; // it may come with the next wish
    });
  }
  function pause() {
    heard = (heard + (playing?.sound?.heard() ?? 0)) % round.length;
    playing?.sound?.stop();
    playing = undefined;
  }
  /** Steps back behind a voice, and comes again. */
  function setVolume(wanted: number) {
    volume = wanted;
    playing?.sound?.setVolume(wanted);
  }
  return { play, pause, setVolume };
}
