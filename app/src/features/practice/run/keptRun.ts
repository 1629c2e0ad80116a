import { learnerKey } from "../../../core/kept";
import { readStored, removeStored, writeStored } from "../../../platform/storage";
import type { PracticeWordEntry } from "../question";

/** What a run needs to go on after a reload. */
export type KeptRun<Note, Word = PracticeWordEntry> = {
  /** The page's number, which a reload leaves as it is. Opening the same practice again is another visit. */
  visit: number;
  reportId?: string;
  query: Record<string, string>;
  words: Word[];
  place: number;
  note: Note;
  /** Words whose answer has been handed over. */
  answered: number[];
};

const shelf = () => learnerKey("practice-run");

export function keptRun<Note, Word = PracticeWordEntry>(visit: number): KeptRun<Note, Word> | undefined {
  const kept = readStored<KeptRun<Note, Word>>(shelf());
  return kept?.visit === visit && Array.isArray(kept.words) && kept.words[kept.place] ? kept : undefined;
}
export const keepRun = (run: KeptRun<unknown, unknown>) => writeStored(shelf(), run);
export function forgetRun(visit: number) {
  if (keptRun(visit)) removeStored(shelf());
}
