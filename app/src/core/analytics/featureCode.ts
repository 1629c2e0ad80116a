import type { FeatureCode } from "@velmo/protocol";
import { routeOf } from "../../platform/pages/stack";
import { wordListKind, wordListPage } from "../links";

/** What a page is for. The list of words is many things, by what it was opened with. */
export function resolveFeatureCode(path: string, query: Record<string, string>): FeatureCode | undefined {
  if (path === wordListPage) {
    const kind = wordListKind(query.from ?? query.showType ?? query.type);
    if (kind === "notebook" || query.bookId?.startsWith("personal:")) return "FAVORITES";
    if (kind === "reviewPlan" || kind === "reviews" || (kind === "today" && query.current === "1")) return "REVIEW";
    if (kind === "today") return "WORD_STUDY";
  }
  return routeOf(path)?.feature;
}

const finer: Partial<Record<FeatureCode, FeatureCode[]>> = {
  GRADED_READING: ["GRADED_READING", "CURRENT_ARTICLE", "THEME_STORY"],
  UNIT_STUDY: ["UNIT_STUDY", "WORD_STUDY", "REVIEW"],
};
/** Whether a task may say more exactly what its page is for. */
export const mayRefine = (page: FeatureCode | undefined, task: FeatureCode) =>
  Boolean(page && finer[page]?.includes(task));
