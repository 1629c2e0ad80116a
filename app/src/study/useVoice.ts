import { computed, onScopeDispose, shallowRef } from "vue";
import { showToast } from "../platform/dialogs";
import { onHide } from "../platform/pages/hooks";
import { createPlayer, type PlayEnd } from "../platform/player";
import { chosenAccent, recordingOf, type Accent } from "./accent";
import { plainText } from "./markup";
import { createSpeechUrl, getChineseSpeechUrl } from "./speechUrl";

/** A word as a voice needs it: its spelling, and the recordings that it may bring along. */
export type SpokenWord = { word: string; ukAudio?: string; audio?: string };
/** Where something can be heard. Some addresses have to be asked for. */
type Source = string | (() => Promise<string>);

// The whole app has one voice: whatever speaks next ends what was being said.
let player: ReturnType<typeof createPlayer> | undefined;
const speaking = shallowRef<object>();
let newest = 0;

const speechIn = (accent: Accent, text: string) => text && createSpeechUrl(text, accent === "uk" ? 1 : 2);

/** The first source that can be heard counts. */
async function speak(who: object, ...sources: Source[]): Promise<PlayEnd> {
  player ??= createPlayer();
  player.stop();
  const mine = ++newest;
  speaking.value = who;
  let how: PlayEnd = "ended"; // as far as there is anything to say
  for (const source of sources.filter(Boolean)) {
    const address = typeof source === "string" ? source : await source().catch(() => "");
    if (mine !== newest) return "stopped";
    how = address ? await player.play(address) : "failed";
    if (how !== "failed") break;
  }
  if (mine === newest) speaking.value = undefined;
  return how;
}

const quietMs = 60_000;
let toldAt = -quietMs;
/** An outage is told once, not with each word that stays silent. */
function told(how: PlayEnd) {
  if (how === "ended") toldAt = -quietMs;
  // Before the first tap browsers keep quiet by themselves, and nobody has asked for anything.
  else if (how === "failed" && navigator.userActivation?.hasBeenActive !== false) {
    if (performance.now() - toldAt >= quietMs) showToast("播放失败，请重试");
    toldAt = performance.now();
  }
  return how;
}

/**
 * Says words, sentences and meanings. Each call answers when it is over: "ended", "stopped" by whatever spoke next, or
 * "failed" when no source could be heard, which the learner has been told by then. So one thing after another reads
 *
 *     if ((await voice.sayWord(word)) !== "stopped") await voice.sayChinese(meaning);
 */
export function createVoice() {
  const me = {};
  return {
    /** Whether this voice speaks, not another one of the app. */
    playing: computed(() => speaking.value === me),
    /** How far the recording has come, in seconds. */
    position: computed(() => (speaking.value === me ? player!.position.value : 0)),
    /** In the learner's accent, if no other is asked for. */
    sayWord: async (word: SpokenWord, accent: Accent = chosenAccent()) =>
      told(await speak(me, recordingOf(word, accent), speechIn(accent, word.word))),
    /** A sentence or phrase without markup. */
    sayEnglish: async (text: string, accent: Accent = chosenAccent()) => told(await speak(me, speechIn(accent, text))),
    /** A meaning; "n." is read as 名词. */
    async sayChinese(text: string) {
      const plain = plainText(text);
      return told(await speak(me, plain && (() => getChineseSpeechUrl(plain))));
    },
    /** A recording by its address, such as a single sound. */
    play: async (address: string) => told(await speak(me, address)),
    /** The same for what may well be missing: nobody is told. */
    tryPlaying: (address: string) => speak(me, address),
    stop() {
      if (speaking.value !== me) return;
      newest++;
      speaking.value = undefined;
      player?.stop();
    },
  };
}

/** The voice of a page or a pop-up: it falls silent when its page is left. */
export function useVoice() {
  const voice = createVoice();
  onHide(voice.stop);
  onScopeDispose(voice.stop);
  return voice;
}
export type Voice = ReturnType<typeof createVoice>;
