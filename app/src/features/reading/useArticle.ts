import type { ArticleCard } from "@velmo/protocol";
import { computed, markRaw, onMounted } from "vue";
import { changeArticleSentence, favourArticle, getArticle, saveReadingProgress } from "../../core/calls/reading";
import { links, type ArticleQuery } from "../../core/links";
import { useBusy } from "../../core/useBusy";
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

  const { busy, busily } = useBusy();
  const favour = () =>
    busily(async () => {
      const wanted = article.value!.favoriteFlag ? 0 : 1;
      const reply = await favourArticle({ targetType: "ARTICLE", targetUid: articleUid, favoriteFlag: wanted }).catch(
        () => undefined,
      );
      if (!reply) return showToast("收藏操作失败，请重试");
      article.value!.favoriteFlag = reply.favoriteFlag;
      showToast(reply.favoriteFlag ? "已收藏，可在我的Tavvo查看" : "已取消收藏");
    });

  const text = computed((): ReaderText | undefined => {
    const reply = load.reply.value;
    if (!reply) return undefined;
    const version = reply.article.bodyVersion;
    const place = { articleUid, bodyVersion: version };
    return {
      key: `${articleUid}:${version}`,
      ...{ title: reply.article.titleEn, cover: reply.article.coverUrl, address: links.articleText(place) },
      paragraphs: reply.paragraphs.map(({ paragraphUid, sentences }) => ({ id: paragraphUid, lines: sentences })),
      ...{ openAt: sentenceUid ?? reply.progress.lastSentenceUid, isAsked: !!sentenceUid },
      analytics: { feature: "CURRENT_ARTICLE", contentId: articleUid, contentVersion: String(version) },
      favour: (line, favoriteFlag) => changeArticleSentence({ ...place, sentenceUid: line.sentenceUid, favoriteFlag }),
      saveScore: (line, practice) => changeArticleSentence({ ...place, sentenceUid: line.sentenceUid, ...practice }),
      saveProgress: ({ sentenceUid: at, percent, seconds, completed, analyticsTaskId }) =>
        saveReadingProgress({
          ...{ ...place, sentenceUid: at, maxScrollPercent: percent, activeSeconds: seconds, analyticsTaskId },
          completedFlag: completed ? 1 : 0,
        }),
    };
  });

  return { load, article, text, keyWords, favour, isFavouring: busy };
}

/** How hard a text is, as a range around our estimate. */
export const difficultyOf = ({ lexileMin, lexileMax }: Pick<ArticleCard, "lexileMin" | "lexileMax">) =>
  lexileMax > lexileMin ? `建议 ${lexileMin}–${lexileMax}L` : "难度待评估";
export const minutesOf = ({ estimatedReadSeconds }: Pick<ArticleCard, "estimatedReadSeconds">) =>
  Math.max(1, Math.ceil(estimatedReadSeconds / 60));
/** The day as the learner's phone has it. */
export function dateOf(time: string) {
  const day = new Date(time);
  const two = (part: number) => String(part).padStart(2, "0");
  return `${day.getFullYear()}-${two(day.getMonth() + 1)}-${two(day.getDate())}`;
}
