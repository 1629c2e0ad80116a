import type { FormKind } from "./manuscript.ts";

export type Irregular = Partial<Record<FormKind, string>>;

export const formLabels: Record<FormKind, string> = {
  third: "第三人称单数",
  ing: "现在分词",
  past: "过去式",
  participle: "过去分词",
  plural: "复数",
  comparative: "比较级",
  superlative: "最高级",
};
const kindsOfPart: Record<string, FormKind[]> = {
  "v.": ["third", "ing", "past", "participle"],
  "n.": ["plural"],
  "adj.": ["comparative", "superlative"],
};

/** What of a word's sound decides about its spelling. */
type Said = { syllables: number; endsStressed: boolean };

/** The forms that words with these parts of speech usually have. */
export const kindsOf = (parts: string[]) =>
  (Object.keys(formLabels) as FormKind[]).filter((kind) => parts.some((pos) => kindsOfPart[pos]?.includes(kind)));

/** A headword's forms of these kinds. Irregular ones come from the manuscript. */
export function formsOf(word: string, kinds: FormKind[], said: Said, irregular: Irregular): [FormKind, string][] {
  const isPlain = /^[a-zA-Z-]{2,}$/.test(word);
  return kinds.flatMap((kind): [FormKind, string][] => {
    const form = irregular[kind] ?? (isPlain && regular(word, kind, said, irregular));
    return form ? [[kind, form]] : [];
  });
}

function regular(word: string, kind: FormKind, said: Said, irregular: Irregular) {
  switch (kind) {
    case "third":
    case "plural":
      return withS(word);
    case "ing":
      return /ie$/.test(word)
        ? `${word.slice(0, -2)}ying`
        : /[^eoy]e$/.test(word)
          ? `${word.slice(0, -1)}ing`
          : `${doubled(word, said)}ing`;
    case "past":
      return withEd(word, said);
    case "participle":
      return irregular.past ?? withEd(word, said);
    default: {
      // "more beautiful": only short words take an ending.
      if (
        said.syllables > 2 ||
        (said.syllables === 2 && !/[^aeiou]y$|[^aeiou]le$|ow$/.test(word)) ||
        /..ed$/.test(word)
      )
        return null;
      return withEd(word, said).slice(0, -2) + (kind === "comparative" ? "er" : "est");
    }
  }
}

function withS(word: string) {
  if (/[^aeiou]y$/.test(word)) return `${word.slice(0, -1)}ies`;
  return /(s|x|z|ch|sh)$/.test(word) ? `${word}es` : `${word}s`;
}

function withEd(word: string, said: Said) {
  if (/e$/.test(word)) return `${word}d`;
  return /[^aeiou]y$/.test(word) ? `${word.slice(0, -1)}ied` : `${doubled(word, said)}ed`;
}

/** "stop", "stopping"; "forget", "forgetting", but "visiting"; British "travelling" too. */
function doubled(word: string, { syllables, endsStressed }: Said) {
  const short = endsStressed && /(^|[^aeiou]|qu)[aeiou][^aeiouwxy]$/.test(word);
  return short || (syllables === 2 && /[^aeiou][aeiou]l$/.test(word)) ? word + word.at(-1) : word;
}
