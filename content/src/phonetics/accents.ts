import { isVowel, type Phoneme } from "./phonemes.ts";

/** What the speech engine hears otherwise than a British dictionary prints it. */
export function asDictionary(word: string, spoken: Phoneme[]): Phoneme[] {
  const vowels = spoken.flatMap(({ sound }, at) => (isVowel(sound) ? [at] : []));
  const lastVowel = vowels.at(-1);
  const unstressed = !spoken.some(({ stress }) => stress === 1);
  const main = unstressed ? (vowels.find((at) => spoken[at]!.sound !== "ə") ?? vowels[0]) : -1;
  const second = secondStress(spoken, vowels);
  return spoken.flatMap((phoneme, at): Phoneme | Phoneme[] => {
    const { sound, stress } = phoneme;
    // familiar, nuclear, but frontier
    if (sound === "ɪə" && !stress && /i[aou]|[cn]lear$|linear/.test(word))
      return ["i", "ə"].map((one) => ({ sound: one, stress: 0 }));
    const [before, after, afterNext] = [spoken[at - 1]?.sound, spoken[at + 1]?.sound, spoken[at + 2]];
    const to = (changed: string) => ({ ...phoneme, sound: changed });
    // encourage, sunglasses: the n belongs to the syllable before
    if (sound === "ŋ" && (isSplitNasal(spoken, at) || (at === 1 && /^(in|un)/.test(word) && spoken[0]!.stress !== 1)))
      return to("n");
    // onion, million
    if (sound === "i" && /[nl]ions?$/.test(word) && /^[nl]$/.test(before ?? "") && after === "ə")
      return { sound: "j", stress: 0 };
    // busily
    if (sound === "ɪ" && stress === 2 && !after) return { sound: "i", stress: 0 };
    // assault, alter, false
    if (sound === "ɒ" && after === "l" && /au?l[ts]/i.test(word)) return to("ɔː");
    if (at === main) return { sound, stress: 1 };
    if (at === second) return { sound, stress: 2 };
    // coffee, maybe, Yankee
    if (sound === "iː" && stress !== 1 && !after && vowels.length > 1) return { sound: "i", stress: 0 };
    if (stress) return phoneme;
    // explain, enjoy, employ, escape
    if (at === 0 && sound === "e" && /^e[nmxsc]/i.test(word)) return to("ɪ");
    // observe, obsession
    if (at === 0 && sound === "ɒ" && /^ob/i.test(word)) return to("ə");
    // subjective, submit
    if (sound === "ʌ" && /^sub/i.test(word) && at === 1) return to("ə");
    if (sound === "ɪ" && (!after || isVowel(after))) return to("i");
    // beautiful, easily
    if (sound === "i" && /(iful|ily)$/.test(word) && /^[fl]$/.test(after ?? "")) return to("ɪ");
    // handsome
    if (sound === "ʌ" && /some(ly)?$/.test(word) && after === "m") return to("ə");
    // possible, terribly
    if (/[ai]bl[ey]$/.test(word) && after === "b" && /^[lə]$/.test(afterNext?.sound ?? "") && /^[ɪə]$/.test(sound))
      return to("ə");
    // ability, university
    if (/^[ɪə]$/.test(sound) && /ity$/.test(word) && after === "t" && afterNext?.sound === "i") return to("ə");
    if (after && isVowel(after) && (sound === "uː" || sound === "iː")) return to(sound[0]!);
    if (sound === "ʊ" && before === "j" && after === "l") return to("ə");
    if (/^(uː|ʊ)$/.test(sound) && /^(j|tʃ|dʒ)$/.test(before ?? "") && at !== lastVowel)
      return to(after === "r" ? "ʊ" : "u");
    return phoneme;
  });
}

/** Where an American hears a weak vowel, the engine's British one is often too careful: abacus, morality, decorator. */
export function weakened(british: Phoneme[], american: Phoneme[] | undefined): Phoneme[] {
  const [ours, theirs] = [vowelsOf(british), vowelsOf(american ?? [])];
  if (ours.length !== theirs.length) return british;
  return british.map((phoneme, at) => {
    const index = ours.indexOf(at);
    const isWeak = index >= 0 && !phoneme.stress && american![theirs[index]!]!.sound === "ə";
    const [isFirst, isLast] = [index === 0, index === ours.length - 1];
    const careful = { æ: true, ɒ: !isLast, ɔː: !isFirst && !isLast && british[at + 1]?.sound === "r" }[phoneme.sound];
    return isWeak && careful ? { ...phoneme, sound: "ə" } : phoneme;
  });
}

/** These endings say where the main stress lies, whatever was heard: how many vowels from the end. */
const stressedBy = [
  [/[aiou]tions?$/, 2],
  [/ity$/, 3],
  [/teenth$/, 1],
] as const;

/** participation, personality, fifteenth */
export function stressedByEnding(word: string, phonemes: Phoneme[]): Phoneme[] {
  const fromEnd = stressedBy.find(([ending]) => ending.test(word))?.[1];
  const main = fromEnd && vowelsOf(phonemes).at(-fromEnd);
  if (main === undefined) return phonemes;
  return phonemes.map((phoneme, at) =>
    at === main ? { ...phoneme, stress: 1 } : phoneme.stress === 1 ? { ...phoneme, stress: 2 } : phoneme,
  );
}

const isSplitNasal = (phonemes: Phoneme[], at: number) =>
  /^[kɡ]$/.test(phonemes[at + 1]?.sound ?? "") && !!phonemes.slice(at).find(({ sound }) => isVowel(sound))?.stress;

/** Two syllables before the main stress need a second one: ˌconsoˈlation, eˌlecˈtricity. */
function secondStress(spoken: Phoneme[], vowels: number[]) {
  const before = vowels.slice(
    0,
    vowels.findIndex((at) => spoken[at]!.stress === 1),
  );
  if (before.length < 2 || before.some((at) => spoken[at]!.stress)) return -1;
  return before.find((at) => !/^[əɪi]$/.test(spoken[at]!.sound)) ?? before[0]!;
}

const weak = new Set(["ə", "ɪ", "ʌ", "i", "u", "ʊ", "e"]);
const vowelsOf = (phonemes: Phoneme[]) => phonemes.flatMap(({ sound }, at) => (isVowel(sound) ? [at] : []));
const mainStress = (phonemes: Phoneme[]) => vowelsOf(phonemes).findIndex((at) => phonemes[at]!.stress === 1);

/** These sound alike in both accents; the others say nothing about which word is meant (tomato). */
const stable = /^(iː|e|eɪ|aɪ|aʊ|ɔɪ|uː|[^aeiouæɑɒɔəɜɪʊʌ]+)$/;

/** Of several American ways the one that is the same word as the British: to read, not he read. */
export function nearestVariant(variants: Phoneme[][], british: Phoneme[]): Phoneme[] | undefined {
  const distance = (variant: Phoneme[]) => {
    const sounds = new Set(variant.map(({ sound }) => sound));
    const missing = british.filter(({ sound }) => stable.test(sound) && !sounds.has(sound)).length;
    return (
      missing +
      3 * Math.abs(vowelsOf(variant).length - vowelsOf(british).length) +
      (mainStress(variant) === mainStress(british) ? 0 : 3)
    );
  };
  return variants.map((variant) => withOneMainStress(variant, british)).sort((a, b) => distance(a) - distance(b))[0];
}

/** The pronouncing dictionary stresses "engineer" twice; the British form tells which one is meant, else it is the last. */
function withOneMainStress(american: Phoneme[], british: Phoneme[]): Phoneme[] {
  const ours = vowelsOf(american);
  const stressed = ours.filter((at) => american[at]!.stress === 1);
  const main = stressed.find((at) => ours.indexOf(at) === mainStress(british)) ?? stressed.at(-1);
  return american.map((phoneme, at) => (phoneme.stress === 1 && at !== main ? { ...phoneme, stress: 2 } : phoneme));
}

/**
 * The American pronouncing dictionary writes weak vowels as they happened to be heard. Where both accents have
 * the same syllables, the weak ones follow the British form: a learner meets one spelling of "chicken", not two.
 */
export function asAmericanDictionary(word: string, heard: Phoneme[], british: Phoneme[]): Phoneme[] {
  const theirs = vowelsOf(british);
  // Australia, convenient: one accent's j is the other's i.
  const hasGlide = british.some(({ sound }, at) => sound === "i" && british[at + 1]?.sound === "ə");
  const fewer = vowelsOf(heard).length === theirs.length - 1 && hasGlide;
  const american = heard.flatMap((phoneme, at): Phoneme[] => {
    const { sound, stress } = phoneme;
    const [before, next, afterNext] = [heard[at - 1]?.sound, heard[at + 1]?.sound, heard[at + 2]?.sound];
    const to = (...changed: string[]) =>
      changed.map((one, index): Phoneme => ({ sound: one, stress: index ? 0 : stress }));
    if (fewer && sound === "j" && next === "ə") return [{ sound: "i", stress: 0 }];
    // new, Tuesday, but menu and unusual
    if (sound === "j" && /^uː?$/.test(next ?? "") && (/^[td]$/.test(before ?? "") || (before === "n" && at === 1)))
      return [];
    // unable and unhappy begin alike
    if (at === 0 && sound === "ə" && /^un/i.test(word)) return to("ʌ");
    if (at === 2 && !stress && sound === "oʊ" && /^pro/i.test(word)) return to("ə");
    if (sound === "iː" && next === "r") return to("ɪ");
    // poor, euro
    if (sound === "uː" && next === "r") return to("ʊ");
    if (sound === "iː" && !next && stress !== 1) return to("i");
    if (sound === "w" && /^uː?$/.test(before ?? "") && next && isVowel(next)) return [];
    if (!stress && sound === "uː" && next && (isVowel(next) || next === "w" || /^(j|dʒ|tʃ)$/.test(before ?? "")))
      return to("u");
    if (sound === "ŋ" && isSplitNasal(heard, at)) return to("n");
    // civilization, capitalisation
    if (next === "z" && afterNext === "eɪ" && /i[sz]ation/.test(word)) return to("ə");
    // fire, admire
    if (sound === "aɪ" && next === "r" && !(afterNext && isVowel(afterNext))) return to("aɪ", "ə");
    return [phoneme];
  });
  const ours = vowelsOf(american);
  if (mainStress(american) < 0 && ours.length) {
    const at = ours[mainStress(british)] ?? ours[0]!;
    american[at] = { sound: american[at]!.sound, stress: 1 };
  }
  // overtake, underline
  if (ours.length === theirs.length && /^(over|under)/.test(word))
    ours.forEach((at, index) => (american[at] = { ...american[at]!, stress: british[theirs[index]!]!.stress }));
  if (ours.length !== theirs.length || mainStress(american) !== mainStress(british)) return american;
  ours.forEach((at, index) => {
    const [here, there] = [american[at]!, british[theirs[index]!]!];
    const next = american[at + 1]?.sound;
    const isWeak = here.stress !== 1 && there.stress !== 1 && weak.has(here.sound) && weak.has(there.sound);
    const to = (sound: string) => (american[at] = { sound, stress: there.stress });
    if (isWeak && !(next === "r" && /^[əe]$/.test(here.sound))) to(there.sound);
    // marry and carry keep the vowel of cat; August and daughter that of door; Sunday ends like day, to illuminate like late
    else if (here.sound === "e" && there.sound === "æ" && next === "r") to("æ");
    else if (here.sound === "ɑː" && there.sound === "ɔː" && next !== "r") to("ɔː");
    // liberal, but proverb
    else if (here.stress !== 1 && here.sound === "ɜː" && there.sound === "ə") to("ə");
    else if (!here.stress && here.sound === "ə" && next === "r" && there.sound === "ɜː" && index > mainStress(british))
      to("ɜː");
    // reconnect, but require
    else if (here.sound === "i" && there.sound === "iː") to("iː");
    else if ((!here.stress || /^re/.test(word)) && here.sound === "iː" && there.sound === "ɪ") to("ɪ");
    // volume, tribute
    else if (here.sound === "u" && there.sound === "uː") to("uː");
    else if (there.sound === "eɪ" && (here.sound === "i" || (!here.stress && /ate$/.test(word)))) to("eɪ");
    else if (there.sound === "ə" && ((at === 0 && here.sound === "æ") || (!here.stress && here.sound === "ɑː")))
      to("ə");
    else to(here.sound);
  });
  return american.flatMap((phoneme, at): Phoneme[] => {
    const [before, next] = [american[at - 1]?.sound, american[at + 1]?.sound];
    if (!next || !isVowel(next)) return [phoneme];
    // usual, vegetarian
    if (phoneme.sound === "w" && /^uː?$/.test(before ?? "")) return [];
    return !phoneme.stress && /^[ui]ː$/.test(phoneme.sound) ? [{ ...phoneme, sound: phoneme.sound[0]! }] : [phoneme];
  });
}
