import { speakAhead } from "../core/calls/speech";
import { noteMistake } from "../core/mistakes";
import { hasToken } from "../core/session";
import { chosenAccent } from "./accent";
import { inFull, isSentence } from "./speechUrl";
import { breathsOf } from "./spokenParts";

type Ahead = {
  lines?: readonly { text: string; speaker?: string }[];
  words?: readonly string[];
  chinese?: readonly string[];
  /** What her plan has in store for her. */
  today?: boolean;
};
const mostAtOnce = 200;

/** What she will hear in the next minutes: the server makes it while nobody waits. It costs the phone nothing. */
export function ahead({ lines = [], words = [], chinese = [], today = false }: Ahead) {
  // As it will be asked for.
  const parts = lines.flatMap(({ text, speaker }) => breathsOf(text).map((part) => ({ text: part.text, speaker })));
  const phrases = parts.filter(({ text }) => text && !isSentence(text)).map(({ text }) => inFull(text.toLowerCase()));
  const wanted = {
    words: [...words, ...phrases].slice(0, mostAtOnce),
    lines: parts.filter(({ text }) => isSentence(text)).slice(0, mostAtOnce),
    chinese: chinese.slice(0, mostAtOnce),
  };
  if (!hasToken() || !(today || Object.values(wanted).some(({ length }) => length))) return;
  speakAhead({ accent: chosenAccent(), today, ...wanted }).catch(noteMistake); // whoever plays it finds out
}
