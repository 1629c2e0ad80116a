import { handOverWords } from "../../study/handedWords";
import { links } from "../../core/links";
import { canOpen, navigateTo } from "../../platform/pages/stack";
import { writeStored } from "../../platform/storage";
import { wakePlayer } from "../../platform/systemPlayer";
import type { PictureName } from "../../ui/art";

type Start = {
  bookId: string;
  /** Whose book it is, when she shares it. */
  userNo?: string;
  /** The word to begin with. */
  index?: number;
  /** The study group whose book it is. */
  analyticsGroupId?: string;
};
/** A page that plays words, how its address takes them, and which exercise it begins with. */
type Way = { page: string; type?: number; link: (words: readonly number[], start: Start) => string };

/** One exercise after the other, each with another word. `specialPractices` says what each type is. */
const exercise = (type: number): Way => ({
  page: links.practice(),
  type,
  link: (words, { bookId, ...start }) =>
    links.practice({ ...handOverWords(words), ...start, type, practiceBookId: bookId }),
});
const integrated = (type: number): Way => ({
  page: links.integratedPractice(),
  type,
  link: (words, { bookId, ...start }) =>
    links.integratedPractice({ ...handOverWords(words), ...start, type, practiceBookId: bookId }),
});
const ownPlan: Way = {
  page: links.integratedPractice(),
  type: 10,
  link: (words, start) => links.integratedPractice({ ...handOverWords(words), ...start, type: 10 }),
};
const quick: Way = {
  page: links.quickPractice(),
  link: (words, start) => links.quickPractice({ ...handOverWords(words), ...start }),
};
const games: Way = {
  page: links.games(),
  link: (words, { index }) => links.games({ ...handOverWords(words), index }),
};
const battle: Way = { page: links.cardBattle(), link: (words) => links.wordBattle(handOverWords(words)) };
const player: Way = {
  page: links.wordPlayer(),
  link(wordIds, { bookId, userNo, index = 0 }) {
    wakePlayer();
    writeStored("wordPlayerQueue", { wordIds, index, bookId, userNo });
    return links.wordPlayer({ source: "queue", index });
  },
};

export type Practice = Way & {
  title: string;
  picture: PictureName;
  /** On the button that begins it. */
  start?: string;
  /** The words come in the list's order, whatever the learner has chosen for the others. */
  inOrder?: boolean;
};

/** Everything that can be done with a list of words, each once: a new one is a line here and its name in a menu. */
export const practices = {
  learnAndPractise: { title: "学练一体", picture: "learn-practise", ...ownPlan },
  quick: { title: "背单词", picture: "remember", ...quick },
  battle: { title: "打怪兽👾", picture: "monster", inOrder: true, ...battle },

  meaningByEar: { title: "听英选义", picture: "listen-meaning", ...exercise(0) },
  meaning: { title: "看英选义", picture: "english-meaning", ...exercise(5) },
  english: { title: "看中选英", picture: "chinese-english", ...exercise(7) },
  cloze: { title: "完形选择", picture: "cloze-choice", ...exercise(8) },
  pictureEnglish: { title: "看图选英", picture: "picture-english", ...exercise(9) },
  pictureMeaning: { title: "看图选义", picture: "picture-meaning", ...exercise(10) },
  syllables: { title: "拆分拼写", picture: "spelling-check", ...exercise(1) },
  phonics: { title: "自然拼读", picture: "phonetics", ...exercise(2) },
  spelling: { title: "单词拼写", picture: "letters", ...exercise(3) },
  sentenceGaps: { title: "句子填空", picture: "sentence-blank", ...exercise(4) },
  readingAloud: { title: "句子口语", picture: "sentence-speaking", ...exercise(6) },

  // For whole units the same choices count as a test.
  spellingTest: { title: "拼写自检", picture: "spelling-check", ...integrated(1) },
  meaningByEarTest: { title: "听英选义", picture: "listen-meaning", ...integrated(2) },
  meaningTest: { title: "看英选义", picture: "english-meaning", ...integrated(3) },

  games: { title: "单词游戏", picture: "word-game", start: "开始游戏", inOrder: true, ...games },
  player: { title: "随身听", picture: "pocket-player", start: "开始播放", inOrder: true, ...player },
} satisfies Record<string, Practice>;

/** Nobody is led to a practice whose page isn't there. */
export const canPractise = ({ page }: Practice) => canOpen(page);

/** For a book's units, in the home's order, by the number that stands in the address of the page where they are chosen. */
export const unitPractices = new Map<number, Practice>([
  [14, practices.learnAndPractise],
  [15, practices.quick],
  [3, practices.meaningByEarTest],
  [4, practices.meaningTest],
  [9, practices.english],
  [10, practices.cloze],
  [1, practices.spellingTest],
  [6, practices.sentenceGaps],
  [5, practices.readingAloud],
  [12, practices.pictureEnglish],
  [13, practices.pictureMeaning],
  [2, practices.player],
  [7, practices.games],
  [11, practices.battle],
]);

/** The single exercises that a list of words offers. */
export const singlePractices: readonly Practice[] = [
  practices.meaningByEar,
  practices.meaning,
  practices.english,
  practices.cloze,
  practices.games,
  practices.syllables,
  practices.phonics,
  practices.spelling,
  practices.sentenceGaps,
  practices.readingAloud,
];
/** Three ways to learn words by heart, by how well they are known already. */
export const memorisePractices: readonly (Practice & { note: string })[] = [
  { ...practices.learnAndPractise, note: "不熟悉单词" },
  { ...practices.quick, title: "快速背词", note: "熟悉单词" },
  { ...practices.battle, title: "⚔️ 👾", note: "非常熟悉" },
];
/** What a practice page is called, by its address. */
export const practiceTitle = (page: string, type: number) =>
  Object.values<Practice>(practices).find((one) => one.page === page && one.type === type)?.title ?? "";

/** Opens the practice with these words, in their order. */
export const startPractice = ({ link }: Practice, words: readonly number[], start: Start) =>
  navigateTo(link(words, start));
