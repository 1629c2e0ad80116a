import { handOverWords } from "../../study/handedWords";
import { links } from "../../core/links";
import { writeStored } from "../../platform/storage";
import { addressWith } from "../../platform/pages/address";
import { canOpen, navigateTo } from "../../platform/pages/stack";
import type { PictureName } from "../../ui/art";

const single = links.practice();
const integrated = links.integratedPractice();
const quick = links.quickPractice();
const games = links.games();
const battle = links.cardBattle();
const player = links.wordPlayer();

export type PracticeLaunch = {
  title: string;
  picture: PictureName;
  page: string;
  /** Which exercise the page opens with. */
  type?: number;
  start?: string;
  /** The order of the words is the learner's to mix. */
  canShuffle?: boolean;
};

/** Every kind of practice that the home offers for a book's units, by its code in addresses. */
export const unitPractices: Partial<Record<number, PracticeLaunch>> = {
  1: { title: "拼写自检", picture: "spelling-check", page: integrated, type: 1, canShuffle: true },
  2: { title: "随身听", picture: "pocket-player", page: player, start: "开始播放" },
  3: { title: "听英选义", picture: "listen-meaning", page: integrated, type: 2, canShuffle: true },
  4: { title: "看英选义", picture: "english-meaning", page: integrated, type: 3, canShuffle: true },
  5: { title: "句子口语", picture: "sentence-speaking", page: single, type: 6, canShuffle: true },
  6: { title: "句子填空", picture: "sentence-blank", page: single, type: 4, canShuffle: true },
  7: { title: "单词游戏", picture: "word-game", page: games, start: "开始游戏" },
  9: { title: "看中选英", picture: "chinese-english", page: single, type: 7, canShuffle: true },
  10: { title: "完形选择", picture: "cloze-choice", page: single, type: 8, canShuffle: true },
  11: { title: "打怪兽👾", picture: "monster", page: battle },
  12: { title: "看图选英", picture: "picture-english", page: single, type: 9, canShuffle: true },
  13: { title: "看图选义", picture: "picture-meaning", page: single, type: 10, canShuffle: true },
  14: { title: "学练一体", picture: "learn-practise", page: integrated, type: 10, canShuffle: true },
  15: { title: "背单词", picture: "remember", page: quick, canShuffle: true },
};

/** The single exercises that a list of words offers, in the order of their sheet. */
export const singlePractices: readonly PracticeLaunch[] = [
  { title: "听英选义", picture: "listen-meaning", page: single, type: 0 },
  { title: "看英选义", picture: "english-meaning", page: single, type: 5 },
  { title: "看中选英", picture: "chinese-english", page: single, type: 7 },
  { title: "完形选择", picture: "cloze-choice", page: single, type: 8 },
  { title: "单词游戏", picture: "word-game", page: games },
  { title: "拆分拼写", picture: "spelling-check", page: single, type: 1 },
  { title: "自然拼读", picture: "phonetics", page: single, type: 2 },
  { title: "单词拼写", picture: "letters", page: single, type: 3 },
  { title: "句子填空", picture: "sentence-blank", page: single, type: 4 },
  { title: "句子口语", picture: "sentence-speaking", page: single, type: 6 },
];
/** Three ways to learn words by heart, by how well they are known already. */
export const memorisePractices: readonly (PracticeLaunch & { note: string })[] = [
  { title: "学练一体", note: "不熟悉单词", picture: "learn-practise", page: integrated, type: 10 },
  { title: "快速背词", note: "熟悉单词", picture: "remember", page: quick },
  { title: "⚔️ 👾", note: "非常熟悉", picture: "monster", page: battle },
];
export const wordPlayer: PracticeLaunch = { title: "随身听", picture: "pocket-player", page: player };

/** Exercises whose engine isn't there yet, on pages that are: reading aloud. */
const isWaiting = ({ page, type }: PracticeLaunch) => page === single && type === 6;

export const canPractise = (launch: PracticeLaunch | undefined) =>
  launch !== undefined && canOpen(launch.page) && !isWaiting(launch);

type Start = {
  /** The word to begin with. */
  index?: number;
  /** The study group whose book it is. */
  analyticsGroupId?: string;
};

/** Opens the practice with these words, in their order. */
export function startPractice(
  { page, type }: Pick<PracticeLaunch, "page" | "type">,
  wordIds: readonly number[],
  bookId: string,
  start: Start = {},
) {
  const { index = 0, analyticsGroupId } = start;
  if (page === player) {
    writeStored("wordPlayerQueue", { wordIds, index, bookId });
    return navigateTo(addressWith(page, { source: "queue", index }));
  }
  const words = handOverWords(wordIds);
  if (page === games) return navigateTo(addressWith(page, { ...words, index }));
  if (page === battle) return navigateTo(addressWith(page, { ...words, fromType: 2 }));
  // Quick learning and all stages in one belong to the book; the others only tell where the words came from.
  const book = page === quick || (page === integrated && type === 10) ? { bookId } : { practiceBookId: bookId };
  return navigateTo(addressWith(page, { ...words, index, type, ...book, analyticsGroupId }));
}
