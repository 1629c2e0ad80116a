import { onMounted, ref, watch } from "vue";
import { listArticles } from "../../core/calls/reading";
import { links } from "../../core/links";
import { usePages } from "../../core/usePages";
import { onShow } from "../../platform/pages/hooks";
import { navigateTo } from "../../platform/pages/stack";

export const modes = [
  { value: "EASY", label: "轻松" },
  { value: "FIT", label: "适合" },
  { value: "CHALLENGE", label: "挑战" },
  { value: "ALL", label: "全部" },
] as const;

/** The articles of a category. How hard they are is measured by the range that the learner has set. */
export function useArticles(categoryUid: string) {
  const mode = ref<(typeof modes)[number]["value"]>("FIT");
  const articles = usePages(
    ({ pageNum, pageSize }) => listArticles({ categoryUid, difficultyMode: mode.value, pageNum, pageSize }),
    ({ articleUid }) => articleUid,
  );
  onMounted(articles.load);
  watch(mode, () => articles.restart());

  let hasOpenedRange = false;
  async function openRange() {
    hasOpenedRange = true;
    await navigateTo(links.readingRange());
  }
  onShow(() => {
    // She may have read one of them meanwhile.
    if (!hasOpenedRange) return articles.state.value === "success" ? articles.load() : undefined;
    hasOpenedRange = false;
    return articles.restart();
  });
  return { mode, articles, openRange };
}
