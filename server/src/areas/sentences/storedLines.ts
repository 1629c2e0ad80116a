import type { TextSpan } from "@velmo/protocol";
import type { Queries } from "../../database/migrate.ts";
import { wordIdsBySpelling } from "../words/content.ts";
import type { StoredToken } from "./tables.ts";
import { storedTokens } from "./writing.ts";

type Explained = { lemma: string; meaning: string; spans: TextSpan[] };
type WrittenLine = {
  en: string;
  zh: string;
  tokens: Omit<StoredToken, "id">[];
  phrases: Explained[];
  keyWords: Explained[];
  names: Explained[];
};

/** The lines of a text as they are read: what is explained in them, and each of their words, has the dictionary's number. */
export async function storedLines<Line extends WrittenLine>(turn: Queries, lines: readonly Line[]) {
  const tokens = await storedTokens(
    turn,
    lines.map((line) => line.tokens),
  );
  const explained = lines.flatMap(({ phrases, keyWords }) => [...phrases, ...keyWords]);
  const ids = await wordIdsBySpelling(turn, [...new Set(explained.map(({ lemma }) => lemma))]);
  const withId = ({ lemma, meaning, spans }: Explained) => ({
    id: ids.get(lemma) ?? 0,
    lemma,
    meaningZh: meaning,
    spans,
  });
  const stored = (line: Line, at: number) => ({
    english: line.en,
    chinese: line.zh,
    tokens: tokens[at]!.map((token) => ({ ...token, word: token.text })),
    fixedPhrases: line.phrases.map(withId),
    keyWords: line.keyWords.map(withId),
    names: line.names.map(withId),
  });
  return new Map(lines.map((line, at) => [line, stored(line, at)]));
}
