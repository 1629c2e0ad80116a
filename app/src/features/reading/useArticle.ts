/*
 * Loads an article and turns the reply into the `ReaderText` that the reader works with, its calls
 * already bound to this article and version. Once the reply is there, a learner with a token also
 * gets the questions, gaps and words fetched in the background. `text`, `article` and `keyWords`
 * are all computed from the one reply and follow it.
 */
import { computed, markRaw, onMounted } from "vue";
import type { Reply } from "@velmo/protocol";
import {
  changeArticleSentence,
  getArticle,
  getArticleGaps,
  listArticleQuestions,
  saveReadingProgress,
} from "../../core/calls/reading";
import { getUserWordsByIdsV2 } from "../../core/calls/study";
import { noteMistake } from "../../core/mistakes";
import { hasToken } from "../../core/session";
import { links, type ArticleQuery } from "../../core/links";
import { toggleFavourite } from "../../core/favourites";
import { useLoad } from "../../core/useLoad";
import { showToast } from "../../platform/dialogs";
import type { ReaderText } from "./core/readerText";

/** What belongs to a text is there without a network, too: its questions, its gaps and its words. */
async function bringAlong({ article, paragraphs }: Reply<"/kq/seed/reading/article/detail">) {
  const { articleUid, bodyVersion } = article;
  const lines = paragraphs.flatMap(({ sentences }) => sentences);
  // `id || []` lets `flatMap` drop words without an id, and the set asks for a repeated word once.
  const wordIds = new Set(lines.flatMap(({ keyWords }) => keyWords.flatMap(({ id }) => id || [])));
  // One call after the other: the first that fails ends the rest, and the caller catches it.
  await listArticleQuestions({ articleUid, bodyVersion });
  await getArticleGaps({ articleUid, bodyVersion });
  await getArticle({ articleUid });
  if (wordIds.size) await getUserWordsByIdsV2({ wordIds: [...wordIds].join("|") });
}

/** An article by its address, and whether the learner likes it. */
export function useArticle({ articleUid, bodyVersion, sentenceUid }: ArticleQuery) {
  // Without a version the field is left out altogether, not sent as `NaN`; "3" becomes 3.
  const asked = { articleUid, ...(bodyVersion && { bodyVersion: Number(bodyVersion) }) };
  const load = useLoad(async () => {
    const reply = await getArticle(asked);
    // Thousands of them, and none changes.
    for (const line of reply.paragraphs.flatMap(({ sentences }) => sentences)) markRaw(line.tokens ?? []);
    if (hasToken()) void bringAlong(reply).catch(noteMistake); // whatever is missing then is asked for when she wants it
    return reply;
  });
  const article = computed(() => load.reply.value?.article);
  onMounted(load.load);

  /** Words that the text teaches, each once. */
  const keyWords = computed(() => {
    const lines = load.reply.value?.paragraphs.flatMap(({ sentences }) => sentences) ?? [];
    // Ids 4, 4 and 7 count as 2, even when they stand in different lines.
    return new Set(lines.flatMap((line) => line.keyWords.flatMap(({ id }) => id || []))).size;
  });

  // Needs a loaded article; before that `article.value` is undefined.
  const favour = () =>
    toggleFavourite("READING", articleUid, article.value!, {
      failed: "收藏操作失败，请重试",
      changed: (flag) => showToast(flag ? "已收藏，可在我的Tavvo查看" : "已取消收藏"),
    });

  const text = computed((): ReaderText | undefined => {
    const reply = load.reply.value;
    if (!reply) return undefined;
    // The version comes from the reply, not from the address, which may lack one. So the key, the
    // link and every save name the body that is on the screen.
    const version = reply.article.bodyVersion;
    const place = { articleUid, bodyVersion: version };
    // A kept sentence may have been changed since; then she goes on where she was.
    const lines = reply.paragraphs.flatMap(({ sentences }) => sentences);
    // Stays undefined when no line was asked for or it is gone; then `openAt` falls back to the
    // last line read and `isAsked` is false.
    const wanted = lines.find((line) => line.sentenceUid === sentenceUid);
    // The reader watches `key`, not this object, so a new object with the same key doesn't by
    // itself send her back to the opening line.
    return {
      key: `${articleUid}:${version}`,
      title: reply.article.titleEn,
      cover: reply.article.coverUrl,
      address: links.articleText(place),
      paragraphs: reply.paragraphs.map(({ paragraphUid, sentences }) => ({ id: paragraphUid, lines: sentences })),
      openAt: wanted?.sentenceUid ?? reply.progress.lastSentenceUid,
      isAsked: !!wanted,
      analytics: { feature: "CURRENT_ARTICLE", contentId: articleUid, contentVersion: String(version) },
      favour: (line, favoriteFlag) => changeArticleSentence({ ...place, sentenceUid: line.sentenceUid, favoriteFlag }),
      saveScore: (line, practice) => changeArticleSentence({ ...place, sentenceUid: line.sentenceUid, ...practice }),
      saveProgress: ({ sentenceUid: at, percent, seconds, completed, analyticsTaskId }) =>
        saveReadingProgress({
          ...place,
          sentenceUid: at,
          maxScrollPercent: percent,
          activeSeconds: seconds,
          analyticsTaskId,
          completedFlag: completed ? 1 : 0,
        }),
    };
  });

  return { load, article, text, keyWords, favour };
}
