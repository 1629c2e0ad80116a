import type { ThemeChallenge } from "@velmo/protocol";

/** An option's id, a list of ids, or for a matching task the chosen option by what it belongs to. */
export type TaskAnswer = string | readonly string[] | Readonly<Record<string, string>>;

export function firstAnswer({ taskType, options }: ThemeChallenge): TaskAnswer {
  if (taskType === "SINGLE_CHOICE") return "";
  if (taskType === "MATCHING") return {};
  return taskType === "ORDERING" ? options.map(({ id }) => id) : [];
}

export function isAnswerWhole({ taskType, leftOptions = [] }: ThemeChallenge, answer: TaskAnswer) {
  if (taskType !== "MATCHING") return (answer as string | string[]).length > 0;
  return leftOptions.every(({ id }) => !!(answer as Record<string, string>)[id]);
}

/** Taps on one of several answers take it or leave it. */
export const toggled = (chosen: readonly string[], id: string) =>
  chosen.includes(id) ? chosen.filter((one) => one !== id) : [...chosen, id];

/** Changes places with its neighbour. */
export function moved(order: readonly string[], at: number, by: -1 | 1) {
  const changed = [...order];
  [changed[at], changed[at + by]] = [changed[at + by]!, changed[at]!];
  return changed;
}
