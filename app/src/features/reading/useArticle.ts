import { computed, markRaw, onMounted } from "vue";
import { changeArticleSentence, getArticle, saveReadingProgress } from "../../core/calls/reading";
import { links, type ArticleQuery } from "../../core/links";
import { toggleFavourite } from "../../core/favourites";
import { useLoad } from "../../core/useLoad";
import { showToast } from "../../platform/dialogs";
import type { ReaderText } from "./core/readerText";

/** An article by its address, and whether the learner likes it. */
export function useArticle({ articleUid, bodyVersion, sentenceUid }: ArticleQuery) {
  const asked = { articleUid, ...(bodyVersion && { bodyVersion: Number(bodyVersion) }) };
  const load = useLoad(async () => {
    const reply = await getArticle(asked);
    // Thousands of them, and none changes.
    for (const line of reply.paragraphs.flatMap(({ sentences }) => sentences)) markRaw(line.tokens ?? []);
    return reply;
  });
  const article = computed(() => load.reply.value?.article);
  onMounted(load.load);

  /** Words that the text teaches, each once. */
  const keyWords = computed(() => {
    const lines = load.reply.value?.paragraphs.flatMap(({ sentences }) => sentences) ?? [];
    return new Set(lines.flatMap((line) => line.keyWords.flatMap(({ id }) => id || []))).size;
  });

  const favour = () =>
    toggleFavourite("READING", articleUid, article.value!, {
      failed: "收藏操作失败，请重试",
      changed: (flag) => showToast(flag ? "已收藏，可在我的Tavvo查看" : "已取消收藏"),
    });

  const text = computed((): ReaderText | undefined => {
    const reply = load.reply.value;
    if (!reply) return undefined;
    const version = reply.article.bodyVersion;
    const place = { articleUid, bodyVersion: version };
    // A kept sentence may have been changed since; then she goes on where she was.
    const lines = reply.paragraphs.flatMap(({ sentences }) => sentences);
    const wanted = lines.find((line) => line.sentenceUid === sentenceUid);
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
