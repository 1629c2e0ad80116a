import { ApiError } from "../../../core/ApiError";
import { showToast } from "../../../platform/dialogs";
import { useCardSession } from "../../../study/cardSession";

type Run = {
  wordId: () => number;
  /** Which question is on the screen. */
  visit: () => number;
  /** What she is told when a word couldn't be stored. */
  unsaved: string;
  /** She tries again, nobody else. */
  stay: () => void;
};

/** In a run through a card book no word is left before the server has it, answered or skipped. */
export function useCardBookRun({ wordId, visit, unsaved, stay }: Run) {
  const session = useCardSession();
  /** The star of the word on the screen, and the question whose word the server has. */
  let earned: number | undefined;
  let savedVisit = 0;
  let leaving = false;

  async function save() {
    const saving = visit();
    if (saving === savedVisit) return true;
    try {
      await session.commit({ wordId: wordId(), star: earned ?? null, skip: earned === undefined });
      savedVisit = saving;
      return true;
    } catch (error) {
      if (!(error instanceof ApiError)) throw error;
      stay();
      showToast(unsaved);
      return false;
    }
  }
  return {
    ...session,
    begin: () => (earned = undefined),
    earn(star: number) {
      earned = star;
      return save();
    },
    /** `leaves`: the last moment to hand over what was answered. */
    async mayLeave(leaves: () => void) {
      if (leaving) return false;
      leaving = true;
      leaves();
      try {
        return await save();
      } finally {
        leaving = false;
      }
    },
  };
}
