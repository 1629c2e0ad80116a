import { readStored, removeStored } from "../../platform/storage";
import { cleanTargetWords } from "../../study/targetWords";

export type TutorQuery = { contextKey?: string; bookId?: string; unitName?: string };

/** The word list that has opened the page; nothing when none did. */
export type WordListEntry = {
  label: string;
  words: string[];
  /** The text that they come from, where the list knows one. */
  text?: string;
  /** The unit, where its words can be asked for again. */
  unit?: { bookId: string; unitName: string };
};

/** Takes the words that a list has left for this page. A link may name any record of the browser; only ours is touched. */
export function takeEntry({ contextKey, bookId, unitName }: TutorQuery): WordListEntry | undefined {
  if (!contextKey) return undefined;
  const isOurs = contextKey.startsWith("socratic-entry-");
  const handed = isOurs ? readStored<{ words?: unknown; unit?: unknown; text?: unknown }>(contextKey) : undefined;
  if (isOurs) removeStored(contextKey);
  return {
    label: (typeof handed?.unit === "string" && handed.unit) || unitName || "当前单元",
    words: cleanTargetWords(
      Array.isArray(handed?.words) ? handed.words.filter((word) => typeof word === "string") : [],
    ),
    ...(typeof handed?.text === "string" && handed.text && { text: handed.text }),
    ...(bookId && unitName && { unit: { bookId, unitName } }),
  };
}
