/*
 * Turns the query of an address into one `WordListSource`, which describes a list and how to fill
 * it. An article's id decides first, then the kind that `wordListKind` reads from `from`. `load`
 * fetches rows knowing only the tab; filter, mark and familiarity come in later, when `keeps`
 * judges a single row. The numbers of a filter belong to its own source, so `filters` and `keeps`
 * must be changed together.
 */
import type { BookCard, WordRow } from "@velmo/protocol";
import { passesFilter } from "@velmo/rules";
import { useAppSettingStore } from "../../core/appSetting";
import { getCardBook } from "../../core/calls/cards";
import { getBookWordList } from "../../core/calls/books";
import {
  getReviewWordList,
  getTodayReviewList,
  getTodaysReviews,
  getTodayStudyList,
  getUserWordList,
  getUserWordsByIdsV2,
} from "../../core/calls/study";
import { getWordInfo } from "../../core/calls/words";
import { handedWords } from "../../study/handedWords";
import { wordListKind, type WordListQuery } from "../../core/links";
import { articleWords, type WordUse } from "./articleWords";
import type { FilterLabel } from "./BookWordsTop.vue";

type Choice = { tab: number; filter: number; mark: number };
export type WordListSource = {
  /** Also stands over the printed list. */
  title: (tab: number) => string;
  /** Lists that lie behind one address. */
  tabs?: readonly string[];
  /** The tabs show parts of one list. */
  isOneList?: boolean;
  firstTab?: number;
  firstFilter?: number;
  filters: (tab: number) => readonly FilterLabel[];
  /** Whether a familiarity can be chosen: in place of a filter, or besides. */
  byFamiliarity?: (tab: number) => "instead" | "besides" | undefined;
  /**
   * Gets the tab alone: what depends on a filter or mark has to be decided in `keeps`.
   */
  load: (choice: Pick<Choice, "tab">) => Promise<{ list: WordRow[]; cards?: BookCard[]; book?: { nameZh: string } }>;
  keeps: (word: WordRow, familiarity: number, choice: Choice) => boolean;
  /** How the article that teaches the word uses it. */
  useOf?: (wordId: number) => WordUse | undefined;
  /** The text that its words come from, and its title. */
  text?: () => string;
  from?: () => string;
  /** What to say when the list has no words at all. */
  none?: string;
};

/**
 * One page of up to 10,000 rows, since `keeps` can only choose among rows that were loaded.
 */
const whole = { pageNum: 1, pageSize: 10_000 };
/**
 * The value is the position: "本书", "全部" become 0 and 1. Reordering the texts changes what `keeps`
 * compares.
 */
const labels = (...texts: string[]): FilterLabel[] => texts.map((label, value) => ({ value, label }));
/**
 * These values go to `passesFilter` and aren't positions: "已学" is 3, though it stands third.
 */
const learnedOrNot: readonly FilterLabel[] = [
  { value: 0, label: "全部" },
  { value: 1, label: "未学" },
  { value: 3, label: "已学" },
  { value: 5, label: "错词" },
];
/**
 * Has the shape of `keeps`, so sources can use it directly. It looks at the filter only, not at
 * tab or mark.
 */
const byStudy = ({ repetition, studyFlag }: WordRow, studyType: number, { filter }: Choice) =>
  passesFilter({ studyType, repetition, studyFlag }, filter);

/** Every list that isn't a book's unit, by what its address asks for. */
export function sourceOf(query: WordListQuery): WordListSource {
  const bookId = query.bookId ?? "";
  const setting = useAppSettingStore();
  // Read once, to choose the tab or filter that a list opens with; `inBook` asks the store again
  // for each row.
  const ownBook = setting.curBook;
  // It may change while the page stays open: her first words in another book do that.
  const inBook = (word: WordRow) => !setting.curBook || word.currentBook === 1 || Boolean(word.curBook);

  // Spreading `articleWords` brings `load`, `useOf`, `text` and `from`. They share one closure, so
  // the uses belong to the article that was loaded.
  if (query.readingArticleUid)
    return {
      title: () => "重点单词",
      filters: () => learnedOrNot,
      byFamiliarity: () => "instead",
      keeps: byStudy,
      ...articleWords(query.readingArticleUid),
    };
  switch (wordListKind(query.from)) {
    case "learned":
      return {
        title: () => "已学单词",
        tabs: ["本书", "全部"],
        isOneList: true,
        firstTab: query.current2 === "1" || !ownBook ? 1 : 0,
        // Taken out by label, so the others keep their values 0, 3 and 5.
        filters: () => learnedOrNot.filter(({ label }) => label !== "未学"),
        byFamiliarity: () => "instead",
        load: () => getUserWordList(whole),
        // Both tabs load the same rows. Tab 0 narrows them to the current book here, tab 1 lets
        // them all on to the study filter.
        keeps: (word, familiarity, choice) =>
          (choice.tab === 1 || word.currentBook === 1) && byStudy(word, familiarity, choice),
      };
    case "reviewPlan": {
      const times = ["现在", "三天", "一周", "以后"];
      return {
        title: () => "复习计划",
        filters: () => labels("今天", "三天", "一周", "以后", "全部"),
        load: () => getReviewWordList({ ...whole, bookId }),
        // Filters 0 to 3 pick the tag at the same place in `times`: 0 is shown as "今天" but
        // compared with "现在". 4 takes every tag, still within the book.
        keeps: (word, _, { filter }) => inBook(word) && (filter === 4 || word.reviewTimeTag === times[filter]),
      };
    }
    case "today":
      return {
        title: () => "学习计划",
        tabs: ["今日新学", "今日复习"],
        firstTab: query.current === "1" ? 1 : 0,
        firstFilter: query.filterType === "1" ? 1 : 0,
        filters: (tab) => (tab ? labels("未复习", "已复习") : labels("未学习", "已学习")),
        load: ({ tab }) => (tab ? getTodaysReviews(bookId) : getTodayStudyList(bookId)),
        // Filter 1 wants rows with `todayStudied` set, filter 0 those without. Only the review tab
        // also checks the book.
        keeps: (word, _, { tab, filter }) => (!tab || inBook(word)) && (filter === 1) === Boolean(word.todayStudied),
      };
    case "reviews":
      return {
        title: () => "复习",
        firstFilter: query.filterType === "1" ? 1 : 0,
        filters: () => labels("本书复习", "全部复习"),
        async load() {
          // The sort below works in place. A missing `todayStudied` counts as 0 and equal rows
          // keep their order, so 1, missing, 0 becomes missing, 0, 1.
          const found = await getTodayReviewList({ ...whole, bookId, curBook: false, further: true });
          // What is still due comes first: there a practice begins.
          found.list.sort((one, other) => (one.todayStudied ?? 0) - (other.todayStudied ?? 0));
          return found;
        },
        // The request isn't limited to the current book, so filter 0 does that here, and changing
        // to 1 needs no other rows.
        keeps: (word, _, { filter }) => filter === 1 || word.currentBook === 1,
      };
    case "given":
      return {
        title: () => (query.photoWords ? "识图词汇" : "打卡"),
        filters: () => learnedOrNot,
        byFamiliarity: () => "instead",
        load: () =>
          query.photoWords
            ? getWordInfo(query.photoWords)
            : getUserWordsByIdsV2({ wordIds: handedWords(query).join("|") }),
        keeps: byStudy,
      };
    case "book":
      // A card book wins over a `bookId` in the same address.
      if (query.cardBookId)
        return {
          title: () => "单词卡片",
          filters: () => learnedOrNot,
          byFamiliarity: () => "instead",
          load: () => getCardBook({ cardBookId: query.cardBookId! }),
          keeps: byStudy,
        };
      return {
        // Any other id, also an empty one, gets "整书", and has no text of its own in `none`.
        title: () => ({ "personal:collection": "收藏本", "personal:mistakes": "错题本" })[bookId] ?? "整书",
        filters: () => learnedOrNot,
        byFamiliarity: () => "instead",
        load: () => getBookWordList({ bookId }),
        keeps: byStudy,
        none: {
          "personal:collection": "收藏单词后，就可以在这里学习了",
          "personal:mistakes": "目前没有错题，继续学习吧",
        }[bookId],
      };
    case "notebook":
      return {
        title: () => "单词本",
        tabs: ["收藏本", "熟词本", "错题本"],
        firstFilter: ownBook ? 0 : 1,
        filters: () => labels("本书", "全部"),
        byFamiliarity: (tab) => (tab === 1 ? "besides" : undefined),
        // The tab picks its condition by position, so these three must stay in the order of
        // `tabs`.
        load: ({ tab }) =>
          getUserWordList({
            ...whole,
            ...[{ collect: 1 as const }, { familiarityMarked: true }, { studyFlag: -1 as const }][tab],
          }),
        // The filter is about the book, so familiarity comes in as `mark`, where 0 means no
        // choice. On tab 1 a row with familiarity 0 is dropped even if the server sent it.
        keeps: (word, studyType, { tab, filter, mark }) =>
          (filter === 1 || word.currentBook === 1) &&
          (tab !== 1 || studyType > 0) &&
          (!mark || passesFilter({ studyType }, mark)),
      };
    default:
      // A kind without a case of its own gets an empty list, with no request.
      return {
        title: () => "生词收藏本",
        filters: () => learnedOrNot,
        load: () => Promise.resolve({ list: [] }),
        keeps: byStudy,
      };
  }
}
