import type { Depth, DerivationNode as Derivative, Entry, Example, KnownWord, Sense, TaughtWord } from "@velmo/content";
import type { DerivationNode, ExtensionTree, RootTree, WordRecord } from "@velmo/protocol";

/** The trees and longer entries of some ninety words, from the manuscript's form to the app's. */

export function rootTreeOf(word: string, depth: Depth | null): RootTree | null {
  if (!depth?.rootTree) return null;
  const { main, roots } = depth.rootTree;
  return {
    main,
    root_tree: roots.map(({ root, meaning, words }) => ({
      root: meaning ? `${root}（${meaning}）` : root,
      words: words.map(([relative, means]) => ({ word: relative, meaning: means, active: relative === word })),
    })),
  };
}

export function deriveTreeOf(word: string, depth: Depth | null): DerivationNode | null {
  const node = ({ list, ...derivative }: Derivative): DerivationNode => ({
    ...derivative,
    active: derivative.word === word,
    ...(list && { list: list.map(node) }),
  });
  return depth?.deriveTree ? node(depth.deriveTree) : null;
}

export function extensionTreeOf(word: string, senses: Sense[]): ExtensionTree | null {
  if (!senses.length) return null;
  const named = (kind: string, words: Sense["near"]) =>
    words.map(([i, meaning]) => ({ i, cn: [kind, meaning].filter(Boolean).join(" · ") }));
  return {
    word,
    children: senses.map(({ pos, definition, meaning, near, opposite }) => ({
      p: pos.replace(/\.$/, ""),
      c: meaning,
      d: definition,
      children: [...named("近义", near), ...named("反义", opposite)],
    })),
  };
}

const partsOfSpeech: Record<string, string> = { NOUN: "n.", VERB: "v.", ADJ: "adj.", ADV: "adv." };

/** Who has no entry of her own in the dictionaries is told there in short. */
export function longerEntries(
  word: string,
  { depth, mean, english, examples }: KnownWord & Partial<TaughtWord>,
): Pick<WordRecord, "aiHtmlMd" | "collins" | "oxford" | "story"> {
  const isTaught = depth !== undefined;
  /** The entry under which a sentence stands: "She can handle it" belongs to the verb. */
  const placeOf = ({ tokens }: Example) => {
    const used = tokens.find(({ lemma, text }) => lemma === word || text.toLowerCase() === word.toLowerCase());
    return Math.max(0, used ? english.findIndex(({ pos }) => pos === partsOfSpeech[used.pos]) : 0);
  };
  const short = english.map(({ pos, meaning }, at): Entry => ({
    pos,
    definition: meaning,
    meaning: mean
      .filter((line) => line.startsWith(`${pos} `))
      .map((line) => line.slice(pos.length + 1))
      .join("；"),
    examples: examples
      .filter((example) => placeOf(example) === at)
      .map((example) => [example.sentence, example.meaning]),
  }));
  const grownUp = depth?.grownUp ?? (isTaught ? undefined : short);
  const child = depth?.child ?? (isTaught && !grownUp ? short : undefined);
  return {
    aiHtmlMd: depth?.explain ?? "",
    collins: grownUp?.length ? JSON.stringify(grownUp.map(grownUpEntry)) : "",
    oxford: child ? JSON.stringify({ posList: childEntries(child) }) : "",
    story: (depth?.story ?? "").trim().replaceAll("\n", "\\n"),
  };
}

const grownUpEntry = ({ pos, definition, meaning, examples }: Entry) => ({
  posp: pos,
  def: definition,
  tran: meaning,
  example: examples.map(([ex, tran]) => ({ ex, tran })),
});

function childEntries(entries: Entry[]) {
  const parts = [...new Set(entries.map(({ pos }) => pos))];
  return parts.map((part) => ({
    pos: [part],
    inf: [],
    meaning: entries
      .filter(({ pos }) => pos === part)
      .map(({ definition, meaning, examples }) => ({
        en: [definition],
        cn: meaning,
        example: examples.map(([en, cn]) => ({ en: [en], cn })),
      })),
  }));
}
