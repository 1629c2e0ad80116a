import { computed, onScopeDispose, shallowRef, watch } from "vue";
import { showToast } from "../platform/dialogs";
import { clipsKept, createClipPlayer, prepareClips } from "../platform/clips";
import { sayOnDevice, speaksOnDevice, stopDevice, type SpokenLanguage } from "../platform/deviceVoice";
import type { PlayEnd } from "../platform/player";
import { makeRoom } from "../platform/players";
import { remember } from "../platform/remember";
import { onOutOfSight } from "../platform/sight";
import { ahead } from "./ahead";
import { chosenAccent, recordingOf, type Accent } from "./accent";
import { plainText } from "./markup";
import { createSpeechUrl, getChineseSpeechUrl, inFull, spokenMeaning } from "./speechUrl";
import { spokenParts, type SpokenPart } from "./spokenParts";
import { hasTwoReadings } from "./twoReadings";

/** A word as a voice needs it: its spelling, and the recordings that it may bring along. */
export type SpokenWord = { word: string; ukAudio?: string; audio?: string };
type Manner = {
  /** The learner's own, if no other is asked for. */
  accent?: Accent;
  /** From a recording that is the same on every phone: where her ear is tested. */
  alike?: boolean;
  /** Who says a sentence, so that people of a dialogue can be told apart: "woman", "man", "child", or a name of the server's cast. */
  speaker?: string;
};
/** Where something can be heard: an address, one that has to be asked for, or the phone's own voice. */
type OnPhone = { text: string; language: SpokenLanguage };
type Source = string | (() => Promise<string>) | OnPhone | Parts | false;
/** A text, breath by breath. In `language` the phone says what can't be had. */
type Parts = { parts: readonly SpokenPart[]; language: SpokenLanguage | false };

// The whole app has one voice: whatever speaks next ends what was being said.
let player: ReturnType<typeof createClipPlayer> | undefined;
const speaking = shallowRef<object>();
const nothing = { at: 0, seconds: 0 };
/** Of a text that is said in parts: where this one begins, and how long those before it took. */
const said = shallowRef(nothing);
let newest = 0;
/** Before the first tap browsers keep quiet by themselves, and nobody has asked for anything. */
let isAsked = true;

const speechIn = (accent: Accent, text: string) => text && createSpeechUrl(text, accent === "uk" ? 1 : 2);

/** Ends whatever the app is saying, on any page: a learner wants to speak herself. */
export function silence() {
  newest++;
  speaking.value = undefined;
  player?.stop();
  stopDevice();
}

/** `rate` 1 is as people talk; `heard` is called when something begins to sound. */
type Speaker = { rate: number; heard?: () => void };

/** What plays in the background waits meanwhile. */
async function speakFrom(who: Speaker, ...sources: Source[]): Promise<PlayEnd> {
  const leave = makeRoom();
  return speakFirst(who, sources).finally(leave);
}

/** The first source that can be heard counts. */
async function speakFirst(who: Speaker, sources: readonly Source[]): Promise<PlayEnd> {
  silence();
  player ??= createClipPlayer();
  const mine = newest;
  isAsked = navigator.userActivation?.hasBeenActive !== false;
  speaking.value = who;
  let how: PlayEnd = "ended"; // as far as there is anything to say
  for (const source of sources) {
    if (!source) continue;
    said.value = nothing;
    if (typeof source === "object")
      how = await ("parts" in source ? sayParts(who, source, () => mine !== newest) : sayOnPhone(who, source));
    else {
      const address = typeof source === "string" ? source : await source().catch(() => "");
      if (mine !== newest) return "stopped";
      how = address ? await player.play(address, who.rate, who.heard) : "failed";
    }
    if (mine !== newest) return "stopped";
    if (how !== "failed") break;
  }
  speaking.value = undefined;
  return how;
}

async function sayOnPhone({ rate, heard }: Speaker, { text, language }: OnPhone): Promise<PlayEnd> {
  return (await sayOnDevice(text, language, rate, heard)) ? "ended" : "failed";
}

async function sayParts(who: Speaker, { parts, language }: Parts, isOver: () => boolean): Promise<PlayEnd> {
  for (const [place, { at, text, address, restMs }] of parts.entries()) {
    said.value = { at, seconds: place && said.value.seconds + player!.position.value };
    prepareClips(parts.slice(place + 1, place + 2).map((next) => next.address));
    let how = await player!.play(address, who.rate, who.heard);
    if (!isOver() && how === "failed" && language) how = await sayOnPhone(who, { text: inFull(text), language });
    if (isOver() || how !== "ended") return how;
    if (restMs) await new Promise((resolve) => setTimeout(resolve, restMs / who.rate));
  }
  return "ended";
}

/** A meaning that was heard before sounds with the tap. */
const chineseAddresses = remember(getChineseSpeechUrl, 200);

const quietMs = 60_000;
let toldAt = -quietMs;
/** An outage is told once, not with each word that stays silent. */
function tell(how: PlayEnd, failure: string) {
  if (how === "ended") toldAt = -quietMs;
  else if (how === "failed" && isAsked) {
    if (performance.now() - toldAt >= quietMs) showToast(failure);
    toldAt = performance.now();
  }
  return how;
}

/**
 * Says words, sentences and meanings. Each call answers when it is over: "ended", "stopped" by whatever spoke next, or
 * "failed" when no source could be heard, which the learner has been told by then. So one thing after another reads
 *
 *     if ((await voice.sayWord(word)) !== "stopped") await voice.sayChinese(meaning);
 *
 * `startsWithinMs`: for whoever can't wait for a voice. What hasn't been heard by then has failed.
 */
export function createVoice(failure = "播放失败，请重试", startsWithinMs?: number) {
  let begins = () => {};
  let heard = () => {};
  const me: Speaker = {
    rate: 1,
    heard: () => {
      begins();
      heard();
    },
  };
  const told = (how: PlayEnd) => tell(how, failure);
  async function speak(who: Speaker, ...sources: Source[]) {
    if (startsWithinMs === undefined) return speakFrom(who, ...sources);
    let mine = newest;
    let waits: ReturnType<typeof setTimeout> | undefined;
    const late = new Promise<PlayEnd>((resolve) => {
      waits = setTimeout(() => {
        if (mine !== newest) return resolve("stopped"); // somebody else speaks by now
        resolve("failed");
        silence();
      }, startsWithinMs);
    });
    begins = () => clearTimeout(waits);
    const spoken = speakFrom(who, ...sources);
    mine = newest;
    return Promise.race([spoken, late]).finally(() => clearTimeout(waits));
  }
  return {
    /** Whether this voice speaks, not another one of the app. */
    playing: computed(() => speaking.value === me),
    /** How far the recording has come, in seconds. */
    position: computed(() => (speaking.value === me ? said.value.seconds + player!.position.value : 0)),
    /** The place in the text of the word that is being said, where the voice knows it. */
    saidWord: computed(() => {
      const word = speaking.value === me ? player!.word.value : undefined;
      return word && { at: said.value.at + word.at, length: word.length };
    }),
    async sayWord(word: SpokenWord, { accent = chosenAccent(), alike }: Manner = {}) {
      const onPhone = !alike && !hasTwoReadings(word.word) && { text: inFull(word.word), language: accent };
      return told(await speak(me, recordingOf(word, accent), speechIn(accent, word.word), onPhone));
    },
    /** A sentence, phrase or text without markup. A long one sounds while its end is still being made. */
    async sayEnglish(text: string, { accent = chosenAccent(), alike, speaker }: Manner = {}) {
      if (!text) return speak(me);
      const language = !alike && !speaker && accent;
      return told(await speak(me, { parts: spokenParts(text, accent, speaker), language }));
    },
    /** A meaning; "n." is read as 名词. */
    async sayChinese(text: string) {
      const plain = plainText(text);
      if (!plain) return speak(me);
      return told(await speak(me, { text: spokenMeaning(plain), language: "cn" }, () => chineseAddresses.get(plain)));
    },
    /** A recording by its address, such as a single sound. */
    play: async (address: string) => told(await speak(me, address)),
    /** The same for what may well be missing: nobody is told. */
    tryPlaying: (address: string) => speak(me, address),
    /** Who moves her lips to it is told when a recording begins to sound. */
    onHeard: (then: () => void) => (heard = then),
    /** How fast it says what comes next. */
    setRate: (rate: number) => (me.rate = rate),
    /** Answers when nobody in the app speaks any more. */
    quiet: () =>
      new Promise<void>((resolve) => {
        const stop = watch(speaking, (who) => who || (stop(), resolve()));
        if (speaking.value) return;
        stop();
        resolve();
      }),
    /** What is played next, so that no pause comes before it. */
    prepare: prepareClips,
    /** The same for a sentence, of which the beginning is enough. */
    prepareEnglish: (text: string) =>
      prepareClips(spokenParts(text, chosenAccent()).flatMap(({ at, address }) => (at ? [] : address))),
    /** And for a meaning or a tip, unless her phone says it. */
    async prepareChinese(text: string) {
      if (speaksOnDevice("cn")) return;
      const address = await chineseAddresses.get(plainText(text)).catch(() => ""); // whoever says it finds out
      if (address) prepareClips([address]);
    },
    /** The words that she will hear, in this order, so that a tunnel silences none. */
    prepareWords(words: readonly SpokenWord[], accent = chosenAccent()) {
      prepareClips(words.slice(0, clipsKept).map((word) => recordingOf(word, accent) || speechIn(accent, word.word)));
    },
    ahead,
    stop: () => speaking.value === me && silence(),
  };
}

/** The voice of a page or a pop-up: it falls silent when its page is left. `failure` is said when it stays silent. */
export function useVoice(failure?: string, startsWithinMs?: number) {
  const voice = createVoice(failure, startsWithinMs);
  onOutOfSight(voice.stop);
  onScopeDispose(voice.stop);
  return voice;
}
export type Voice = ReturnType<typeof createVoice>;
