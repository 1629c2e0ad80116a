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
type NumberedWay = Way & { type: number };

/** One exercise after the other, each with another word. `specialPractices` says what each is. */
const exercise = (type: number): NumberedWay => ({
  page: links.practice(),
  type,
  link: (words, { bookId, ...start }) =>
    links.practice({ ...handOverWords(words), ...start, type, practiceBookId: bookId }),
});
const integrated = (type: number): NumberedWay => ({
  page: links.integratedPractice(),
  type,
  link: (words, { bookId, ...start }) =>
    links.integratedPractice({ ...handOverWords(words), ...start, type, practiceBookId: bookId }),
});
const ownPlan: NumberedWay = {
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
  /** Stands in the address of the page where a book's units are chosen for it. */
  unit?: number;
  /** On the button that begins it. */
  start?: string;
  /** The words come in the list's order, whatever the learner has chosen for the others. */
  inOrder?: boolean;
};

/**
 * One exercise after the other. The numbers stand in addresses and in what is stored, so an exercise keeps its own for
 * good; the next free one is 13, because sentences have 11 and 12 to themselves.
 */
const exercises = {
  meaningByEar: { title: "听英选义", picture: "listen-meaning", ...exercise(0) },
  syllables: { title: "拆分拼写", picture: "spelling-check", ...exercise(1) },
  phonics: { title: "自然拼读", picture: "phonetics", ...exercise(2) },
  spelling: { title: "单词拼写", picture: "letters", ...exercise(3) },
  sentenceGaps: { title: "句子填空", picture: "sentence-blank", unit: 6, ...exercise(4) },
  meaning: { title: "看英选义", picture: "english-meaning", ...exercise(5) },
  readingAloud: { title: "句子口语", picture: "sentence-speaking", unit: 5, ...exercise(6) },
  english: { title: "看中选英", picture: "chinese-english", unit: 9, ...exercise(7) },
  cloze: { title: "完形选择", picture: "cloze-choice", unit: 10, ...exercise(8) },
  pictureEnglish: { title: "看图选英", picture: "picture-english", unit: 12, ...exercise(9) },
  pictureMeaning: { title: "看图选义", picture: "picture-meaning", unit: 13, ...exercise(10) },
} satisfies Record<string, Practice>;
export type Exercise = keyof typeof exercises;

/** Each word runs through one stage or more: `studyPlan` says which. The numbers are as lasting. */
const stagedPractices = {
  learnAndPractise: { title: "学练一体", picture: "learn-practise", unit: 14, ...ownPlan },
  // For whole units the same choices count as a test.
  spellingTest: { title: "拼写自检", picture: "spelling-check", unit: 1, ...integrated(1) },
  meaningByEarTest: { title: "听英选义", picture: "listen-meaning", unit: 3, ...integrated(2) },
  meaningTest: { title: "看英选义", picture: "english-meaning", unit: 4, ...integrated(3) },
  /** Stands in no menu, but an address may ask for it. */
  sentenceTest: { title: "学练一体", picture: "sentence-blank", ...integrated(4) },
} satisfies Record<string, Practice>;
export type StagedPractice = keyof typeof stagedPractices;

const nameOf = <Name extends string>(table: Record<Name, NumberedWay>, type: number) =>
  (Object.keys(table) as Name[]).find((name) => table[name].type === type);
/** What the `type` in an address asks for. */
export const exerciseOf = (type: number) => nameOf(exercises, type) ?? "meaningByEar";
export const stagedPracticeOf = (type: number) => nameOf(stagedPractices, type);

/** How whole sentences are practised, by the number that stands in the page's address as `pageIndex`. */
export const sentencePracticeModes = {
  fill: exercises.sentenceGaps.type,
  speak: exercises.readingAloud.type,
  listenOrder: 11,
  transOrder: 12,
};

/** Everything that can be done with a list of words, each once: a new one is a line here and its name in a menu. */
export const practices = {
  ...exercises,
  ...stagedPractices,
  quick: { title: "背单词", picture: "remember", unit: 15, ...quick },
  battle: { title: "打怪兽👾", picture: "monster", unit: 11, inOrder: true, ...battle },
  games: { title: "单词游戏", picture: "word-game", start: "开始游戏", unit: 7, inOrder: true, ...games },
  player: { title: "随身听", picture: "pocket-player", start: "开始播放", unit: 2, inOrder: true, ...player },
} satisfies Record<string, Practice>;

/** Nobody is led to a practice whose page isn't there. */
export const canPractise = ({ page }: Practice) => canOpen(page);

/** For a book's units, in the home's order. */
export const unitPractices = new Map<number, Practice>(
  [
    practices.learnAndPractise,
    practices.quick,
    practices.meaningByEarTest,
    practices.meaningTest,
    practices.english,
    practices.cloze,
    practices.spellingTest,
    practices.sentenceGaps,
    practices.readingAloud,
    practices.pictureEnglish,
    practices.pictureMeaning,
    practices.player,
    practices.games,
    practices.battle,
  ].map((practice) => [practice.unit, practice]),
);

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

/** Opens the practice with these words, in their order. */
export const startPractice = ({ link }: Practice, words: readonly number[], start: Start) =>
  navigateTo(link(words, start));
