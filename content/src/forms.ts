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
const kindsOf: Record<string, FormKind[]> = {
  "v.": ["third", "ing", "past", "participle"],
  "n.": ["plural"],
  "adj.": ["comparative", "superlative"],
};

/** All forms of a headword, as far as its parts of speech have any. Irregular ones come from the manuscript. */
export function formsOf(word: string, parts: string[], syllables: number, irregular: Irregular): [FormKind, string][] {
  if (/[^a-zA-Z-]/.test(word) || word.length < 2) return Object.entries(irregular) as [FormKind, string][];
  const kinds = Object.keys(kindsOf).flatMap((pos) => (parts.includes(pos) ? kindsOf[pos]! : []));
  return kinds.flatMap((kind): [FormKind, string][] => {
    const form = irregular[kind] ?? regular(word, kind, syllables, irregular);
    return form ? [[kind, form]] : [];
  });
}

function regular(word: string, kind: FormKind, syllables: number, irregular: Irregular) {
  switch (kind) {
    case "third":
    case "plural":
      return withS(word);
    case "ing":
      return /ie$/.test(word) ? `${word.slice(0, -2)}ying` : /[^eoy]e$/.test(word) ? `${word.slice(0, -1)}ing` : `${doubled(word, syllables)}ing`;
    case "past":
      return withEd(word, syllables);
    case "participle":
      return irregular.past ?? withEd(word, syllables);
    default: {
      // "more beautiful": only short words take an ending.
      if (syllables > 2 || (syllables === 2 && !/[^aeiou]y$|[^aeiou]le$|ow$/.test(word))) return null;
      return withEd(word, syllables).slice(0, -2) + (kind === "comparative" ? "er" : "est");
    }
  }
}

function withS(word: string) {
  if (/[^aeiou]y$/.test(word)) return `${word.slice(0, -1)}ies`;
  return /(s|x|z|sh|[^aeiou]o|[^r]ch|rch)$/.test(word) ? `${word}es` : `${word}s`;
}

function withEd(word: string, syllables: number) {
  if (/e$/.test(word)) return `${word}d`;
  return /[^aeiou]y$/.test(word) ? `${word.slice(0, -1)}ied` : `${doubled(word, syllables)}ed`;
}

/** "stop", "stopping"; British "travelling" too. */
function doubled(word: string, syllables: number) {
  const short = syllables === 1 && /(^|[^aeiou])[aeiou][^aeiouwxy]$|^qu[aeiou][^aeiouwxy]$/.test(word);
  return short || /[^aeiou][aeiou]l$/.test(word) && syllables === 2 ? word + word.at(-1) : word;
}
