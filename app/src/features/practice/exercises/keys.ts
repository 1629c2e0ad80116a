import { shuffleWith } from "@velmo/rules";

/** 1 the word's own letters, 2 these shuffled with one that is easily confused, 3 all letters. */
export const keyboardKinds = { own: 1, confusing: 2, full: 3 } as const;

/** A finger went down on a key; its click is still to come, perhaps on another keyboard. */
export const finger = { isDown: false };

export const vowelKeys = ["a", "e", "i", "o", "u"];
export const letterRows = ["qwertyuiop", "asdfghjkl", "zxcvbnm"].map((row) => [...row]);

const soundAlike = ["bp", "dt", "gk", "mn", "fv", "sz", "rl", "wj"];

/** The first letter whose look-alike isn't there yet brings it along. */
function withDecoy(letters: readonly string[]) {
  const partners = letters.map((letter) => soundAlike.find((pair) => pair.includes(letter))?.replace(letter, ""));
  const decoy = partners.find((partner) => partner && !letters.includes(partner));
  return decoy ? [...letters, decoy] : [...letters];
}

export function consonantKeys(letters: readonly string[], kind: number, random: () => number = Math.random) {
  return kind === keyboardKinds.confusing ? shuffleWith(withDecoy(letters), random) : [...letters];
}

type KeyPress = Pick<KeyboardEvent, "key" | "code" | "keyCode">;
export type TypedKey = "Backspace" | "ArrowLeft" | "ArrowRight" | (string & {});

const meanings: Record<string, TypedKey> = {
  Backspace: "Backspace",
  Delete: "Backspace",
  Del: "Backspace",
  ArrowLeft: "ArrowLeft",
  ArrowRight: "ArrowRight",
};
const codes: Record<number, TypedKey> = { 8: "Backspace", 46: "Backspace", 37: "ArrowLeft", 39: "ArrowRight" };

/** A lower-case letter, "Backspace" or an arrow. Some phones name no key, only its place or number. */
export function normalizeKeyboardKey({ key, code, keyCode }: KeyPress): TypedKey | undefined {
  if (/^[a-z]$/i.test(key)) return key.toLowerCase();
  if (meanings[key]) return meanings[key];
  if (key && key !== "Unidentified") return undefined;
  const letter =
    /^Key([A-Z])$/.exec(code)?.[1] ?? (keyCode >= 65 && keyCode <= 90 ? String.fromCharCode(keyCode) : undefined);
  return meanings[code] ?? letter?.toLowerCase() ?? codes[keyCode];
}
