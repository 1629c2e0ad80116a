import type { SocraticGoal } from "@velmo/protocol";

const supports: Partial<Record<string, string>> = {
  CHOICE: "选项帮助下理解",
  CUED: "提示后完成",
  INDEPENDENT_APPLICATION: "独立应用",
};

/** How much help a question gives. */
export const supportOf = (code: string) => supports[code] ?? "自己表达";

export const wasReached = ({ status }: Pick<SocraticGoal, "status">) => status === "INDEPENDENT_APPLICATION";

/** With which help she has answered so far. */
export const supportsOf = ({ evidence }: Pick<SocraticGoal, "evidence">) =>
  [...new Set(evidence.flatMap(({ type }) => supports[type] ?? []))].join("、") || "尚未验证";

const figures = {
  overall: "总分",
  pronunciation: "发音",
  fluency: "流利度",
  integrity: "完整度",
  rhythm: "韵律",
} as const;

/** "总分 86 发音 88", further apart. */
export const scoresIn = (scores: Partial<Record<keyof typeof figures, number>>) =>
  Object.entries(figures)
    .flatMap(([name, label]) => {
      const score = scores[name as keyof typeof figures];
      return score === undefined ? [] : `${label} ${score}`;
    })
    .join("\u3000");
