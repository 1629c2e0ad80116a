import { Mp3Encoder } from "@breezystack/lamejs";
import { parentPort } from "node:worker_threads";
import { slotSeconds, syllableSounds, wordSlotSeconds } from "./syllables.ts";
import { phonemesOf, wordPhonemes } from "./phonemes.ts";
import { framed, inSlots, levelled, sampleRate, silence } from "./samples.ts";
import { withSounds } from "./sentences.ts";

/** Runs in a thread of its own: a sentence takes a tenth of a second, and no learner waits for another's. */

export type Speech =
  /** A word's transcription tells how it is said: "close" and "export" can be read in two ways. `said` does so for words of a sentence. */
  | { kind: "text"; text: string; accent: "uk" | "us" | "cn"; transcription?: string; said?: Record<string, string> }
  /** One sound, a cluster or a syllable, by its transcription. */
  | { kind: "sound"; sound: string; accent: "uk" | "us" }
  /** A word syllable by syllable and then whole. */
  | { kind: "syllables"; split: string; word: string; accent: "uk" | "us" };

type Speaker = {
  set_voice(name: string): void;
  set_rate(wordsAMinute: number): void;
  synthesize(text: string, hear: (samples: Int16Array | null) => number): void;
};

/** Of all the engine's voices a speech recogniser understands these best. */
const voices = { uk: "en-gb-x-rp+f2", us: "en-us+f2", cn: "cmn+f2" };

type Engine = { eSpeakNGWorker: new () => Speaker };

const speakers = new Map<string, Promise<Speaker | undefined>>();

/** An engine for each voice: within one, all speakers have the voice that was set last. */
function speakerOf(accent: keyof typeof voices) {
  const speaker = speakers.get(accent) ?? openSpeaker(voices[accent]);
  speakers.set(accent, speaker);
  return speaker;
}

async function openSpeaker(voice: string): Promise<Speaker | undefined> {
  const loaded = await loadEngine();
  if (!loaded) return undefined;
  const speaker = new loaded.eSpeakNGWorker();
  speaker.set_voice(voice);
  return speaker;
}

/** None, where its package was left out of the installation: it is optional. */
async function loadEngine() {
  const name: string = "@echogarden/espeak-ng-emscripten"; // as text: the package brings no types
  try {
    return await ((await import(name)) as { default: () => Promise<Engine> }).default();
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code !== "ERR_MODULE_NOT_FOUND") throw error;
    console.error(
      `There is no built-in voice: the optional package ${name} isn't installed. "npm install" adds it, or VOICE_URL names another voice.`,
    );
    return undefined;
  }
}

function speak(speaker: Speaker, text: string, rate: number) {
  const parts: Int16Array[] = [];
  speaker.set_rate(rate);
  speaker.synthesize(text, (samples) => {
    if (samples?.length) parts.push(samples.slice()); // The engine uses its memory again for the next part.
    return 0;
  });
  const whole = new Int16Array(parts.reduce((sum, part) => sum + part.length, 0));
  let at = 0;
  for (const part of parts) {
    whole.set(part, at);
    at += part.length;
  }
  return levelled(whole);
}

/** Typed text must not reach the engine's own language of commands and sounds. */
const plain = (text: string) => text.replace(/[[\]<>{}\\|]/g, " ");

/** By its spelling where the transcription can't be said. */
function wordInput(word: string, transcription: string, accent: Speech["accent"], said?: Record<string, string>) {
  const phonemes = wordPhonemes(transcription, accent);
  return phonemes ? `[[${phonemes}]]` : withSounds(plain(word), accent, said);
}

function samplesOf(speaker: Speaker, speech: Speech): Int16Array | undefined {
  switch (speech.kind) {
    case "text": {
      const isSentence = /\s\S+\s/.test(speech.text);
      return framed(
        speak(
          speaker,
          wordInput(speech.text, speech.transcription ?? "", speech.accent, speech.said),
          isSentence ? 150 : 130,
        ),
      );
    }
    case "sound": {
      if (speech.sound === "bspc") return silence(0.3);
      const phonemes = phonemesOf(speech.sound);
      return phonemes ? framed(speak(speaker, `[[${phonemes}]]`, 160)) : undefined;
    }
    case "syllables": {
      const phonemes = syllableSounds(speech.split).map(phonemesOf);
      const syllables = phonemes.map((sounds) => ({
        samples: sounds ? speak(speaker, `[[${sounds}]]`, 150) : silence(0),
        slot: slotSeconds,
      }));
      return inSlots([
        ...syllables,
        { samples: speak(speaker, wordInput(speech.word, speech.split, speech.accent), 130), slot: wordSlotSeconds },
      ]);
    }
  }
}

function mp3Of(samples: Int16Array) {
  const encoder = new Mp3Encoder(1, sampleRate, 48);
  // The encoder's bytes come signed, whatever its types say.
  return Buffer.concat([encoder.encodeBuffer(samples), encoder.flush()].map((part) => Uint8Array.from(part)));
}

parentPort?.on("message", ({ id, speech }: { id: number; speech: Speech }) => {
  const answer = async () => {
    const speaker = await speakerOf(speech.accent);
    const samples = speaker && samplesOf(speaker, speech);
    return samples?.length ? mp3Of(samples) : undefined;
  };
  answer().then(
    (sound) => parentPort!.postMessage({ id, sound }),
    (error: Error) => parentPort!.postMessage({ id, error: error.message }),
  );
});
