import { computed, ref } from "vue";
import { createLoop } from "../../../platform/loop";
import { readStored, writeStored } from "../../../platform/storage";

export type MusicLevel = "off" | "5" | "10";
const preferenceKey = "velmo.zoluPet.music.v2";
const racePreferenceKey = "velmo.zoluPet.raceMusic";

/** Each is mixed as loud as it is meant to be: some phones let no page change that. */
const tracks = { "10": "room-music.mp3?v=6", "5": "room-music-quiet.mp3?v=4" };
const raceTrack = "race-music.mp3?v=1";

/** What stands before him: only his room and a race have music. */
export type MusicPlace = "room" | "race" | "elsewhere";

function storedLevel(): MusicLevel {
  const stored = readStored(preferenceKey);
  return stored === "off" || String(stored) === "10" ? (String(stored) as MusicLevel) : "5";
}

type Surroundings = {
  /** Nothing sounds while the page is hidden or a film plays. */
  place(): MusicPlace;
  /** A tune from the content host for this level, if there is one. */
  onlineTrack?(level: "5" | "10"): Promise<string | undefined>;
  /** The app's other players make room. */
  changed?(isPlaying: boolean): void;
};

/** The tune of the room at two levels, that of the race, and silence. */
export function createMusic({ place, onlineTrack, changed }: Surroundings) {
  const level = ref(storedLevel());
  const raceChoice = ref(readStored<"on" | "off">(racePreferenceKey));
  const raceSoundEnabled = computed(() => (raceChoice.value ?? (level.value === "off" ? "off" : "on")) === "on");

  const playing = new Set<object>();
  function loop() {
    const mine = {};
    return createLoop((isPlaying) => {
      if (isPlaying) playing.add(mine);
      else playing.delete(mine);
      changed?.(playing.size > 0);
    });
  }
  const [room, race] = [loop(), loop()];

  /** By level, as soon as it was asked for; nothing where there is none, or it couldn't be played. */
  let online: Partial<Record<"5" | "10", string>> = {};
  let edition = 0;
  async function askForTrack(wanted: "5" | "10") {
    if (!onlineTrack || wanted in online) return;
    online[wanted] = undefined;
    const mine = edition;
    const track = await onlineTrack(wanted).catch(() => undefined);
    if (mine !== edition || !track) return;
    online[wanted] = track;
    update();
  }

  /** Decides anew what is heard. Call it after everything that may have changed it, and with each tap: the first one may sound. */
  function update() {
    const now = place();
    if (now === "race" && raceSoundEnabled.value) {
      room.pause();
      race.play(raceTrack);
      return;
    }
    race.pause();
    const wanted = level.value;
    if (now !== "room" || wanted === "off") return room.pause();
    void askForTrack(wanted);
    const track = online[wanted];
    room.play(track ?? tracks[wanted], () => {
      if (!track || online[wanted] !== track) return;
      online[wanted] = undefined;
      update();
    });
  }

  return {
    level,
    raceSoundEnabled,
    update,
    choose(wanted: MusicLevel) {
      level.value = wanted;
      writeStored(preferenceKey, wanted);
      update();
    },
    toggleRace() {
      raceChoice.value = raceSoundEnabled.value ? "off" : "on";
      writeStored(racePreferenceKey, raceChoice.value);
      update();
    },
    /** The content host may have other tunes now. */
    forgetTracks() {
      edition++;
      online = {};
      update();
    },
    close() {
      room.close();
      race.close();
    },
  };
}
export type Music = ReturnType<typeof createMusic>;
