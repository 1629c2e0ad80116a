/*
 * Reads the favourite and familiarity marks of a word for its buttons, and changes them by handing
 * `wish` the word, the field, the wanted value and the call that sends it.
 */
import type { Familiarity } from "@velmo/protocol";
import { familiarities, stepOf } from "@velmo/rules";
import { addUserWordV2 } from "../../core/calls/words";
import { wish } from "../../core/wish";
import { actionSheet, showToast } from "../../platform/dialogs";
import type { IconName } from "../../ui/icons";

/** A word as its favourite and familiarity buttons need it. */
type Marked = { word: string; collect?: number; studyType?: number };

export const isFavourite = (word: Marked) => word.collect === 1;
export const familiarityIcon = (word: Marked) => `familiar-${stepOf(word.studyType ?? 0) + 1}` as IconName;

/**
 * 1 is a favourite and 2 is not; a word without `collect` is no favourite yet, so it goes to 1.
 */
export function toggleFavourite(marked: Marked, wordId: number) {
  return wish(marked, "collect", isFavourite(marked) ? 2 : 1, (collect) =>
    addUserWordV2({ studyFlag: 0, collect: collect === 1 ? 1 : 2, wordId, word: marked.word }),
  );
}

export async function chooseFamiliarity(marked: Marked, wordId: number) {
  const place = await actionSheet(
    familiarities.map((step) => step.label),
    marked.word,
  );
  // The first entry has place 0, so only undefined may count as nothing chosen.
  const chosen = place === undefined ? undefined : familiarities[place];
  if (!chosen) return;
  await wish(marked, "studyType", chosen.code, (type) => addUserWordV2({ studyFlag: 0, type: type as Familiarity, wordId, word: marked.word }));
  showToast("已更新熟练度", "success");
}
