import { computed, ref, toValue, type MaybeRefOrGetter } from "vue";
import { useAppSettingStore } from "../../core/appSetting";
import { createSpeechUrl, getChineseSpeechUrl } from "../../core/speechUrl";
import { usePlayer } from "../../platform/player";
import type { Word } from "../../core/readWord";
import { phonemeSound, splitRecording, syllableSound } from "./sounds";
import { soundParts, syllableParts, type WordPart } from "./wordParts";

const withoutMarkup = (text: string) => text.replace(/<[^>]*>/g, "").trim();

/**
 * A word read aloud in the learner's accent: whole, or piece by piece with the piece that sounds lit. One voice at a
 * time: whatever is tapped next stops what was playing.
 */
export function useWordReading(given: MaybeRefOrGetter<Word>) {
  const setting = useAppSettingStore();
  const player = usePlayer();
  const word = computed(() => toValue(given));
  const accent = computed(() => (setting.isIpaUK ? "uk" : "us"));

  const wanted = ref<"sounds" | "syllables">(setting.showSplit ? "syllables" : "sounds");
  const sounds = computed(() => soundParts(word.value));
  const syllables = computed(() => syllableParts(word.value, accent.value));
  /** A word of one syllable has only sounds to show. */
  const cut = computed(() => (syllables.value.length ? wanted.value : "sounds"));
  const parts = computed(() => (cut.value === "sounds" ? sounds.value : syllables.value));
  /** The piece that is being read; all are lit while none is singled out. */
  const lit = ref<number>();

  const recording = () => (setting.isIpaUK ? word.value.ukAudio || word.value.audio : word.value.audio || word.value.ukAudio);
  async function say(address: string) {
    lit.value = undefined;
    return player.play(address);
  }
  const readWord = () => say(recording());

  async function readPieces() {
    lit.value = undefined;
    if (cut.value === "syllables") {
      const how = syllables.value.length ? await player.play(splitRecording(accent.value, word.value.id)) : "failed";
      return how === "failed" ? readWord() : how;
    }
    if (sounds.value.length > 1) {
      for (const [index, part] of sounds.value.entries()) {
        lit.value = index;
        if ((await player.play(phonemeSound(accent.value, part.key))) === "stopped") return;
      }
    }
    return readWord();
  }

  const sayPart = (part: WordPart) => say((syllables.value.includes(part) ? syllableSound : phonemeSound)(accent.value, part.key));
  const saySentence = (english: string) => say(createSpeechUrl(withoutMarkup(english), setting.isIpaUK ? 1 : 2));
  const sayChinese = async (chinese: string) => say(await getChineseSpeechUrl(withoutMarkup(chinese)));

  function cutInto(pieces: "sounds" | "syllables") {
    wanted.value = pieces;
    return readPieces();
  }
  return { cut, cutInto, sounds, syllables, parts, lit, readWord, readPieces, sayPart, saySentence, sayChinese, stop: player.stop };
}
