/** What is printed of a word list, and how. */
export type WordExportConfig = {
  /** 1 list, 2 writing, 3 tracing, 4 cards, 5 review table. */
  curSetting: number;
  word: boolean;
  phonetic: boolean;
  trans: boolean;
  jiyi: boolean;
  sentence: boolean;
  gbtFontType: boolean;
  reviewDays: number;
  /** In place of the words on the screen, where the page offers it. */
  allBook: boolean;
};
type Field = "word" | "phonetic" | "trans" | "gbtFontType" | "jiyi" | "sentence";

export const newExportConfig = (): WordExportConfig => ({
  curSetting: 1,
  word: true,
  phonetic: true,
  trans: true,
  jiyi: true,
  sentence: true,
  gbtFontType: false,
  reviewDays: 5,
  allBook: false,
});

export const exportTemplates = [
  { id: 1, icon: "📄", label: "列表模式", detail: () => "单词+音标" },
  { id: 2, icon: "✍️", label: "书写模式", detail: () => "单词+四线格" },
  { id: 3, icon: "💯", label: "字帖模式", detail: () => "描红+四线格" },
  { id: 4, icon: "🎴", label: "卡片模式", detail: () => "多色+卡片" },
  { id: 5, icon: "🗓️", label: "记忆法", detail: (days: number) => (days === 1 ? "D1" : `D1–D${days}`) },
];

/** What each template can print. */
export const exportFields: readonly { field: Field; label: string; templates: readonly number[] }[] = [
  { field: "word", label: "显示单词", templates: [1, 2, 3, 4, 5] },
  { field: "phonetic", label: "显示音标", templates: [1, 4] },
  { field: "trans", label: "显示释义", templates: [1, 3, 4, 5] },
  { field: "gbtFontType", label: "衡水体/棍棒体", templates: [1, 2, 3, 4] },
  { field: "jiyi", label: "联想记忆", templates: [4] },
  { field: "sentence", label: "句子", templates: [4] },
];

const forced: Record<number, readonly Field[]> = {
  1: ["word", "phonetic", "trans"],
  2: ["word"],
  3: ["word", "trans"],
  4: ["word", "trans", "sentence", "jiyi"],
  5: ["word", "trans"],
};

/** A template comes with what it is for. Chosen again, the review table keeps the blanks that the learner made. */
export function applyExportTemplate(config: WordExportConfig, template: number) {
  if (template === 5 && config.curSetting === 5) return;
  config.curSetting = template;
  for (const field of forced[template] ?? []) config[field] = true;
}

/** The fields to print as the server reads them: a digit for each. */
export function getExportDetailType(config: WordExportConfig) {
  const digits: [string, boolean][] = [
    ["1", config.word],
    ["2", config.phonetic],
    ["3", config.trans],
    ["4", config.jiyi],
    ["5", config.sentence],
  ];
  return digits
    .filter(([digit, on]) => on && (config.curSetting !== 5 || digit === "1" || digit === "3"))
    .map(([digit]) => digit)
    .join("");
}
