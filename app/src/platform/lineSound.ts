import { printedWords } from "@velmo/rules";
import { asNow } from "./edition";

/** When a word of a recorded line is heard, in seconds; `at` is its place in the text. */
export type WordTime = { at: number; start: number };

/** What a line sounds like, with the rest after it. */
export type LineSound = { file: Blob; words: WordTime[] };

const restSeconds = 0.4;

export async function fetchLine(address: string): Promise<LineSound> {
  const answer = await fetch(asNow(address), { signal: AbortSignal.timeout(20_000) });
  if (!answer.ok) throw new Error(`no sound: answer ${answer.status}`);
  const told = JSON.parse(answer.headers.get("spoken-words") ?? "[]") as [at: number, length: number, start: number][];
  const sound = new Uint8Array(await answer.arrayBuffer());
  return {
    file: new Blob([sound, silenceLike(sound, restSeconds)], { type: "audio/mpeg" }),
    words: told.map(([at, , start]) => ({ at, start })),
  };
}

const samplesInFrame = 576;
const samplesASecond = 24_000;

/**
 * MP3 frames without anything in them, to be played behind a recording: a phone in a pocket holds back every timer, so
 * the rest is part of the sound.
 */
function silenceLike(sound: Uint8Array, seconds: number): Uint8Array<ArrayBuffer> {
  const [first, second, third = 0, fourth = 0] = sound;
  const isFrame = (at: number) =>
    sound[at] === first && sound[at + 1] === second && (sound[at + 2]! & 0xfc) === (third & 0xfc);
  let length = 24;
  while (length < 2000 && !isFrame(length)) length++;
  if (first !== 0xff || length === 2000) return new Uint8Array();
  const frames = Math.round((seconds * samplesASecond) / samplesInFrame);
  const silence = new Uint8Array(frames * length);
  for (let at = 0; at < silence.length; at += length) silence.set([first, second!, third, fourth], at);
  return silence;
}

/** A voice that doesn't tell takes its time by the letters, and a breath at each mark. */
function guessed(text: string, duration: number): WordTime[] {
  const words = printedWords(text).map(({ text: word, start: at }) => ({
    at,
    weight: word.length + 2 + (/[,;:.!?—–]["”’')]*$/.test(word) ? 4 : 0),
  }));
  const whole = words.reduce((sum, { weight }) => sum + weight, 0);
  let said = 0;
  return words.map(({ at, weight }) => {
    const start = (said / whole) * duration;
    said += weight;
    return { at, start };
  });
}

/** Where in the text the word stands that is being said; it stays until the next one begins. -1 before the first. */
export function placeSaid(text: string, words: readonly WordTime[], seconds: number, duration: number): number {
  const times = words.length ? words : guessed(text, duration - restSeconds);
  return times.findLast(({ start }) => start <= seconds)?.at ?? -1;
}
