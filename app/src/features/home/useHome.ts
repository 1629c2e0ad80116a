import type { BookIndex } from "@velmo/protocol";
import { isPersonalBook } from "@velmo/rules";
import { computed, ref, watch } from "vue";
import { noteMistake } from "../../core/mistakes";
import { openLoginPage } from "../../core/signedIn";
import { getBookIndex } from "../../core/calls/study";
import { studyDay } from "../../core/days";
import { links } from "../../core/links";
import { unsentAnswers } from "../../core/scoreSubmitQueue";
import { hasToken } from "../../core/session";
import { reportFailure } from "../../core/showMessageToast";
import { useLoad } from "../../core/useLoad";
import { showToast, type ToastIcon } from "../../platform/dialogs";
import { online } from "../../platform/network";
import { onShow } from "../../platform/pages/hooks";
import { whileHere } from "../../platform/pages/over";
import { ahead } from "../../study/ahead";
import { navigateTo, preparePage, reLaunch } from "../../platform/pages/stack";
import { useKeptToday } from "./useKeptToday";
import { useWaitingAnswers } from "./useWaitingAnswers";

/** What lies over the home comes after it, and is there when she taps. */
export const sheets = () => whileHere(import("./openSheets"));

/** Runs each time a learner comes to the home. A visitor is on her way to the login. */
export const onVisit = (run: () => unknown) => onShow(() => (hasToken() ? run() : undefined));

/** The learner's book and what today asks of her. Read anew each time she comes to the home. */
export function useHome() {
  /** The server has told of the day, or failed to, without all that she has done. */
  const isBehind = ref(false);
  const {
    reply: index,
    state,
    refusal,
    load,
  } = useLoad(async () => {
    try {
      return { ...(await getBookIndex()), day: studyDay() };
    } finally {
      isBehind.value = unsentAnswers() > 0;
    }
  }, "home");
  /** Yesterday's answer knows her book, and nothing of today: no review done, and nobody can say that none is due. */
  function forgetYesterday() {
    if (index.value && index.value.day !== studyDay())
      Object.assign(index.value, { todayStudyCount: 0, todayReviewCount: undefined, finishReview: 0, finish: 0 });
  }
  forgetYesterday();
  onVisit(() => {
    forgetYesterday(); // the app was open overnight
    return load();
  });
  watch(online, () => (online.value && hasToken() ? load() : undefined)); // what she did without a network counts now
  watch(
    () => isBehind.value && !unsentAnswers(),
    (hasAll) => (hasAll ? load() : undefined),
  );
  const shown = useWaitingAnswers(index);
  const isOnPhone = useKeptToday(index);

  // The page behind the yellow button comes while she looks at the home, not when she taps.
  watch(
    index,
    (first) => {
      ahead({ today: true });
      setTimeout(() => {
        void preparePage(first?.book ? links.todaysWords() : links.catalogue());
        sheets().catch(noteMistake);
      }, 1000);
    },
    { once: true },
  );

  const isShown = ref(hasToken());
  onShow(async () => {
    isShown.value = hasToken();
    if (isShown.value) return;
    try {
      await reLaunch(links.login());
    } catch (error) {
      noteMistake(error);
      isShown.value = true;
      showToast("登录页打开失败，请点击首页功能重试");
    }
  });

  /** The server has taken a change: the home shows it at once, and then what follows from it. */
  async function changed(now: Partial<BookIndex>, message: string, icon?: ToastIcon) {
    if (index.value) Object.assign(index.value, now);
    await load().catch(reportFailure);
    showToast(message, icon);
  }

  const book = computed(() => index.value?.book);
  const bookId = computed(() => book.value?.id ?? "");
  const hasNoBook = computed(() => !hasToken() || (index.value !== undefined && !book.value));
  const isPersonal = computed(() => isPersonalBook(bookId.value));

  /** Everything here belongs to a learner; a visitor is asked to sign in first. */
  const open = (address: string) => (hasToken() ? navigateTo(address) : openLoginPage());

  const bookPage = (study: boolean) =>
    links.book({
      bookId: bookId.value,
      from: book.value?.own ? 1 : undefined,
      userNo: book.value?.userNo,
      studyFlag: study ? 1 : 0,
    });
  /** To the book's words. While it has none, to where she brings some in, or to her other books. */
  function openWords(address: string) {
    if (!book.value || index.value!.curBookTotalCount) return open(address);
    return open(book.value.own && !isPersonal.value ? bookPage(true) : links.myBooks());
  }

  return {
    isShown,
    index: shown,
    isOnPhone,
    isLoading: computed(() => state.value === "loading" && hasToken()),
    state,
    refusal,
    load,
    changed,
    bookId,
    isPersonal,
    open,
    /** A new learner, or a visitor. While nothing is known, everybody has a book. */
    hasNoBook,
    chooseBook: () => open(hasNoBook.value ? links.catalogue() : links.myBooks()),
    openSearch: () => open(links.search()),
    openUnitStudy(study: boolean) {
      return openWords(isPersonal.value ? links.wordsOfBook(bookId.value) : bookPage(study));
    },
    /** Today's new words and reviews: the list from which she starts learning. */
    openPlanStudy: () =>
      openWords(isPersonal.value ? links.wordsOfBook(bookId.value) : links.todaysWords(bookId.value)),
    openTodayNew: () => openWords(links.todaysWords(bookId.value, "learned")),
    /** What is due goes before what is new. */
    openToday() {
      if (index.value?.needReviewCount) return open(links.todaysWords(bookId.value, "review"));
      return openWords(isPersonal.value ? links.wordsOfBook(bookId.value) : links.todaysWords(bookId.value));
    },
    openTodayReview: () => open(links.todaysWords(bookId.value, "review")),
    openAllReviews: () => open(links.reviewsOfAllBooks()),
    openPlanList: () => (index.value?.studyModel === 1 ? open(links.planDays()) : open(links.reviewPlan())),
    openBookWordList: () => openWords(links.wordsOfBook(bookId.value)),
    openLearned: () => open(links.learnedWords()),
    async openUnitList(type: number) {
      // Her very first start, and she taps before the book is known.
      if (hasToken() && !index.value && !(await whileHere(load().then(() => true)))) return;
      await (book.value ? openWords(links.units({ bookId: bookId.value, type })) : open(links.catalogue()));
    },
  };
}
export type Home = ReturnType<typeof useHome>;

/** How much of the book is learned, in whole percent. */
export const progressPercent = ({ curBookStudyCount, curBookTotalCount }: BookIndex) =>
  curBookTotalCount ? Math.floor((curBookStudyCount / curBookTotalCount) * 100) : 0;
