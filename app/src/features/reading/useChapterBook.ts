/*
 * Loads a chapter book and derives from the one reply its articles, where to resume, and the
 * percentage read. Each load first waits for `chapterProgressSent`, then resolves which version to
 * open, then fetches that version. The page loads on mount and again when it is shown.
 */
import { computed, onMounted } from "vue";
import { getChapterBook, resolveChapterLocation } from "../../core/calls/chapters";
import { toggleFavourite } from "../../core/favourites";
import type { ChapterQuery } from "../../core/links";
import { useLoad } from "../../core/useLoad";
import { showToast } from "../../platform/dialogs";
import { onShow } from "../../platform/pages/hooks";
import { chapterProgressSent } from "./chapters/progress";

/** A graded book, how far the learner is in it, and where she goes on. */
export function useChapterBook({ bookId, versionId }: ChapterQuery) {
  let known = { bookId, versionId };
  const load = useLoad(async () => {
    await chapterProgressSent();
    const { location, contentUpdated } = await resolveChapterLocation(known);
    if (contentUpdated) showToast("内容已更新，已为你打开当前版本");
    // The next load starts from the resolved version, not from the one in the page's address.
    known = { bookId: location.bookId, versionId: location.versionId };
    return getChapterBook({ bookId: location.bookId!, versionId: location.versionId });
  });
  onMounted(load.load);
  // Before the first reply this does nothing and leaves the loading to `onMounted`.
  onShow(() => load.reply.value && load.load());

  const book = computed(() => load.reply.value?.book);
  const articles = computed(() => load.reply.value?.articles ?? []);
  /** The chapter that she read last; the first one for who begins. */
  const resume = computed(() =>
    articles.value.reduce<(typeof articles.value)[number] | undefined>(
      (newest, article) => (!newest || article.progressUpdatedAt > newest.progressUpdatedAt ? article : newest),
      undefined,
    ),
  );
  const percent = computed(() => {
    const directory = load.reply.value?.directory ?? [];
    const total = directory.reduce((sum, { sentenceCount }) => sum + sentenceCount, 0);
    // Each chapter counts at most its own length. Chapters of 10 and 20 sentences, read up to 4
    // and 25, give 4 + 20 = 24 of 30, so 80 percent. Rounding down keeps 100 for a book read to
    // the end.
    const read = directory.reduce((sum, one) => sum + Math.min(one.sentenceCount, one.maxSentenceNo), 0);
    return total ? Math.floor((100 * read) / total) : 0;
  });
  const isBegun = computed(() => articles.value.some(({ progressUpdatedAt }) => progressUpdatedAt));
  const favour = () => toggleFavourite("CHAPTER_BOOK", book.value!.bookId, book.value!, { failed: "收藏失败，请重试" });
  return { load, book, articles, resume, percent, isBegun, favour };
}
