import { learnerKey } from "../../../core/kept";
import { readStored, removeStored, writeStored } from "../../../platform/storage";
import type { PracticeWordEntry } from "../question";

/** What a run needs to go on after a reload. */
export type KeptRun<Note> = {
  /** The page's number, which a reload leaves as it is. Opening the same practice again is another visit. */
  visit: number;
  reportId?: string;
  query: Record<string, string>;
  words: PracticeWordEntry[];
  place: number;
  note: Note;
  /** Words whose answer has been handed over. */
  answered: number[];
};

const shelf = () => learnerKey("practice-run");

export function keptRun<Note>(visit: number): KeptRun<Note> | undefined {
  const kept = readStored<KeptRun<Note>>(shelf());
  return kept?.visit === visit && Array.isArray(kept.words) && kept.words[kept.place] ? kept : undefined;
}
export const keepRun = (run: KeptRun<unknown>) => writeStored(shelf(), run);
export function forgetRun(visit: number) {
  if (keptRun(visit)) removeStored(shelf());
}
