import type { Word } from "../../study/readWord";
import { soundKind, syllableKind, type PartKind } from "../../ui/wordColours";
import type { Accent } from "../../study/accent";

/** Letters that are read as one: the places where they stand, and how they sound. `key` names the recording. */
export type WordPart = {
  letters: string;
  places: number[];
  kind: PartKind;
  ipa: string;
  key: string;
  endsSyllable?: boolean;
  /** When it sounds in the recording of the whole word, in seconds. */
  from?: number;
  until?: number;
};

type Spelled = Pick<Word, "word" | "phonics" | "ybUk" | "ybUs" | "ukSplit" | "usSplit">;

/** "ship" in sh, i, p; "cake" in c, a-e, k. None for a phrase. */
export function soundParts(word: Spelled, accent: Accent): WordPart[] {
  if (word.word.includes(" ")) return [];
  const symbols = symbolsOf(word, accent);
  const stresses = stressesOf(word, accent);
  return word.phonics.map((part, index) => {
    const symbol = symbols[index];
    return {
      letters: lettersAt(word.word, part.position),
      places: part.position,
      kind: soundKind(part),
      ipa: (stresses[index] ?? "") + (symbol ?? (part.sound2 || part.sound.split(/[_+]/)[0]!)),
      key: symbol ?? part.sound,
      endsSyllable: Boolean(part.break),
    };
  });
}

/** The vowel that a silent "e" makes long is written like in "a-e". */
function lettersAt(word: string, places: readonly number[]) {
  const [first, second] = places;
  const isSplitVowel = places.length === 2 && second === first! + 2 && word[second] === "e";
  return places.map((place) => word[place]).join(isSplitVowel ? "-" : "");
}

/**
 * Letters are cut for the British sounds. An American says as many, and sounds each "r"; where that isn't all, the
 * British ones stay.
 */
function symbolsOf({ phonics, ybUk = [], ybUs = [] }: Spelled, accent: Accent) {
  if (accent === "uk") return [];
  let [british, american] = [0, 0];
  const symbols = phonics.map(({ sound }) => {
    let [covered, said] = ["", ""];
    while (covered.length < sound.length && british < ybUk.length) {
      covered += ybUk[british++]!;
      said += ybUs[american++] ?? "";
      if (ybUs[american] === "r" && ybUk[british] !== "r") said += ybUs[american++]!;
    }
    return said || undefined;
  });
  return british === ybUk.length && american === ybUs.length ? symbols : [];
}

/** The stress mark stands before the first sound of its syllable. */
function stressesOf({ phonics, ukSplit, usSplit }: Spelled, accent: Accent) {
  const spoken = ((accent === "uk" ? ukSplit : usSplit) ?? "").split("‧");
  if (spoken.length < 2 || spoken.length !== phonics.filter((part) => part.break).length + 1) return [];
  let syllable = 0;
  let waiting = true;
  return phonics.map((part) => {
    const mark = waiting && part.sound ? /^[ˈˌ]/.exec(spoken[syllable]!)?.[0] : undefined;
    waiting = part.break ? true : waiting && !part.sound;
    if (part.break) syllable++;
    return mark;
  });
}

/** None for a phrase, and for a word of one syllable. */
export function syllableParts(
  {
    word,
    splitWord,
    ukSplit,
    usSplit,
    ukAudioSplit,
    usAudioSplit,
  }: Pick<Word, "word" | "splitWord" | "ukSplit" | "usSplit" | "ukAudioSplit" | "usAudioSplit">,
  accent: Accent,
): WordPart[] {
  const spoken = ((accent === "uk" ? ukSplit : usSplit) ?? "").split("‧");
  const timings = (accent === "uk" ? ukAudioSplit : usAudioSplit).filter((timing) => timing.t !== word);
  const spelled = splitWord.split("‧");
  if (word.includes(" ") || spelled.length < 2 || spelled.join("") !== word) return [];
  let start = 0;
  return spelled.map((letters, index) => {
    const places = [...letters].map((_, at) => start + at);
    start += letters.length;
    const { t: key, s: from, d: lasts } = timings[index] ?? { t: "", s: 0, d: 0 };
    return {
      letters,
      places,
      kind: syllableKind(index),
      ipa: spoken.length === spelled.length ? spoken[index]! : key,
      key,
      from,
      until: from + lasts,
    };
  });
}
