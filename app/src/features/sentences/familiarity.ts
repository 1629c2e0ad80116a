import type { SentenceFamiliarity, WordFamiliarity } from "@velmo/protocol";
import { familiarities, stepOf } from "@velmo/rules";
import { ask } from "../../platform/pages/over";
import { drawingOf, type IconName } from "../../ui/icons";
import { askFamiliarity, WordFamiliarPop, type FamiliarityFilter } from "../words";

/** A sentence's code is how many steps it has come up; those of words jump. */
const iconOf = (code: SentenceFamiliarity) => `familiar-${code}` as IconName;

export const notKnown = 5;
const filters: readonly FamiliarityFilter[] = [
  { value: 0, label: "熟练度", text: "全部" },
  ...familiarities.map(({ label }, step) => ({
    value: step + 1,
    label,
    drawing: drawingOf(iconOf((step + 1) as SentenceFamiliarity)),
  })),
  { value: notKnown, label: "去熟" },
];
export const filterLabel = (chosen: number) => filters[chosen]!.label;
export const askFilter = () => askFamiliarity(filters);

export const passesFamiliarity = (familiarity: SentenceFamiliarity, filter: number) =>
  !filter || (filter === notKnown ? familiarity !== 4 : familiarity === filter);

/** How well a sentence is known, or nothing when she thought better of it. */
export async function askSentenceFamiliarity(now: SentenceFamiliarity) {
  const code = await ask(WordFamiliarPop, (choose: (code: WordFamiliarity) => void) => ({
    type: familiarities[now - 1]?.code ?? 0,
    onChangeWordType: choose,
  }));
  return code === undefined ? undefined : ((stepOf(code) + 1) as SentenceFamiliarity);
}
