import { familiarities, wordFilters } from "@velmo/rules";
import { actionSheet } from "../../../platform/dialogs";
import { drawingOf } from "../../../ui/icons";
import { familiarityIcon } from "./familiarityIcon";

/** `label` stands on the page once it is chosen, `text` in the menu if that says it differently. */
export type FamiliarityFilter = { value: number; label: string; text?: string; drawing?: string };

/** The four steps as filters of a list, which adds its own last entry. */
export const familiarityFilters: readonly FamiliarityFilter[] = [
  wordFilters.unfamiliar,
  wordFilters.halfFamiliar,
  wordFilters.ratherFamiliar,
  wordFilters.known,
].map((value, step) => ({
  value,
  label: familiarities[step]!.label,
  drawing: drawingOf(familiarityIcon(familiarities[step]!.code)),
}));

/** Which of them the learner chooses, if any. */
export async function askFamiliarity(filters: readonly FamiliarityFilter[]) {
  const place = await actionSheet(
    filters.map(({ label, text = label, drawing }) => ({ text, drawing })),
    "熟练度",
  );
  return place === undefined ? undefined : filters[place]!.value;
}
