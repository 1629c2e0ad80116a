import { computed, ref, toValue, type MaybeRefOrGetter } from "vue";
import { useAppSettingStore } from "../../core/appSetting";
import type { PlayEnd } from "../../platform/player";
import { chosenAccent } from "../../study/accent";
import type { Word } from "../../study/readWord";
import { useVoice } from "../../study/useVoice";
import { phonemeSound, splitRecording, syllableSound } from "../../study/recordings";
import { soundParts, syllableParts, type WordPart } from "./wordParts";

export type WordCut = "sounds" | "syllables";
export const cutAtFirst = (): WordCut => (useAppSettingStore().showSplit ? "syllables" : "sounds");

/**
 * A word read aloud in the learner's accent: whole, or piece by piece with the piece that sounds lit. One voice at a
 * time: whatever is tapped next stops what was playing.
 */
export function useWordReading(
  given: MaybeRefOrGetter<Word>,
  /** How the words before this one were cut. */
  displayMode = ref(cutAtFirst()),
) {
  const voice = useVoice();
  const word = computed(() => toValue(given));
  const accent = computed(chosenAccent);

  const sounds = computed(() => soundParts(word.value, accent.value));
  /** None for a phrase, and for a word of one syllable. */
  const syllables = computed(() => syllableParts(word.value, accent.value));
  const parts = computed(() => (displayMode.value === "sounds" ? sounds.value : syllables.value));
  /** Each sound of the word in turn, whatever letters write it. */
  const phonemes = computed(() => (accent.value === "uk" ? word.value.ybUk : word.value.ybUs)?.filter(Boolean) ?? []);

  const singled = ref<number>();
  const isWhole = ref(false);
  /** The piece that is being read; all are lit while none is singled out. */
  const lit = computed(() => {
    if (!isWhole.value) return singled.value;
    const at = syllables.value.findIndex(
      ({ from = 0, until = 0 }) => from <= voice.position.value && voice.position.value < until,
    );
    return at < 0 ? undefined : at;
  });

  let newest = 0;
  /** Reads one thing, with a piece lit; a newer reading has lit its own by the time this one ends. */
  async function say(said: Promise<PlayEnd>, piece?: number, whole = false) {
    const mine = ++newest;
    singled.value = piece;
    isWhole.value = whole;
    const how = await said;
    if (mine === newest) {
      singled.value = undefined;
      isWhole.value = false;
    }
    return how;
  }
  const playWordAudio = () => say(voice.sayWord(word.value));

  async function autoPlay() {
    if (displayMode.value === "syllables") {
      const how = syllables.value.length
        ? await say(voice.tryPlaying(splitRecording(accent.value, word.value.id)), undefined, true)
        : "failed";
      return how === "failed" ? playWordAudio() : how;
    }
    if (sounds.value.length > 1) {
      voice.prepare(sounds.value.map((part) => phonemeSound(accent.value, part.key)));
      // A sound that is missing is passed over; the others are still to be heard.
      for (const [index, part] of sounds.value.entries()) {
        if ((await say(voice.tryPlaying(phonemeSound(accent.value, part.key)), index)) === "stopped") return;
      }
    }
    return playWordAudio();
  }

  const sayPart = (part: WordPart) => {
    const address = syllables.value.includes(part) ? syllableSound : phonemeSound;
    const place = parts.value.indexOf(part);
    return say(voice.play(address(accent.value, part.key)), place < 0 ? undefined : place);
  };
  const sayPhoneme = (ipa: string) => say(voice.play(phonemeSound(accent.value, ipa)));
  const playSentence = (english: string) => say(voice.sayEnglish(english));
  const playMeaning = (chinese: string) => say(voice.sayChinese(chinese));

  function stopAudio() {
    newest++;
    singled.value = undefined;
    isWhole.value = false;
    voice.stop();
  }

  function setDisplayMode(pieces: WordCut) {
    displayMode.value = pieces;
    return autoPlay();
  }
  return {
    displayMode,
    setDisplayMode,
    sounds,
    syllables,
    phonemes,
    parts,
    lit,
    playWordAudio,
    autoPlay,
    sayPart,
    sayPhoneme,
    playSentence,
    playMeaning,
    stopAudio,
  };
}
