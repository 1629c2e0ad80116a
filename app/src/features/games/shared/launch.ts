import { links, type GameQuery } from "../../../core/links";
import { handedWords } from "../../../study/handedWords";

/** What the word games find in their address, with the words named in any case. */
export type GameLaunchOptions = GameQuery & { wordIds: string };

/** In the order of the menu. */
export const WORD_GAME_MODES = [
  {
    id: "pair",
    name: "单词对对碰",
    label: "卡片合成",
    description: "英文与中文配对，合成单词卡。",
    mark: "Aa ＋ 义",
    page: links.pairGame,
  },
  {
    id: "classic",
    name: "消消乐",
    label: "经典配对",
    description: "英文与释义\u200B两两配对消除。", // where the line may break
    mark: "Aa ↔ 义",
    page: links.matchGame,
  },
  {
    id: "stack",
    name: "词了个词",
    label: "堆叠挑战",
    description: "两个英文和一个释义，凑齐三张消除。",
    mark: "Aa Aa 义",
    page: links.stackGame,
  },
] as const;
export type WordGameMode = (typeof WORD_GAME_MODES)[number];

/** Links pass through many hands, and each may have encoded them once more. */
export function decodeRouteValue(value: unknown): string {
  let text = String(value ?? "");
  for (let round = 0; round < 3 && /%[0-9a-f]{2}/i.test(text); round++) {
    try {
      text = decodeURIComponent(text);
    } catch {
      return text;
    }
  }
  return text;
}

const highestId = 2 ** 31 - 1;
const isWordId = (piece: string) => /^\d+$/.test(piece) && Number(piece) > 0 && Number(piece) <= highestId;

/** The options with nothing in them that no word can be. */
export function sanitizeGameOptions(options: GameQuery = {}): GameLaunchOptions {
  const ids = options.wordsKey
    ? handedWords(options).map(String)
    : decodeRouteValue(options.wordIds)
        .split("|")
        .map((piece) => piece.trim());
  return {
    ...options,
    wordIds: ids.filter(isWordId).join("|"),
    ...(options.resume !== undefined && { resume: decodeRouteValue(options.resume) }),
  };
}

/** Where the learner plays these words; "" for a game that doesn't exist. */
export function buildWordGameUrl(mode: string, options: GameQuery): string {
  const { wordIds, wordsKey, index, review } = sanitizeGameOptions(options);
  const words = wordsKey ? { wordsKey } : { wordIds };
  return WORD_GAME_MODES.find(({ id }) => id === mode)?.page({ ...words, index, review }) ?? "";
}

/** A number of the address: whole, and 0 when it is missing or none. */
export const numberOption = (value: string | undefined) => Math.max(0, Math.trunc(Number(value ?? 0))) || 0;
