import { learnerKey } from "../../../core/kept";
import { readStored, removeStored, writeStored } from "../../../platform/storage";

/** How far a round has come, for a reload. */
export type KeptRound = {
  /** The page's number, which a reload leaves as it is. Opening the same round again is another visit. */
  visit: number;
  place: number;
  firstRight: number;
  needsWork: number;
  skipped: number;
  answered: boolean;
};

const shelf = () => learnerKey("sentence-round");
export function keptRound(visit: number) {
  const kept = readStored<KeptRound>(shelf());
  return kept?.visit === visit ? kept : undefined;
}
export const keepRound = (round: KeptRound) => writeStored(shelf(), round);
export const forgetRound = (visit: number) => keptRound(visit) && removeStored(shelf());
