import type { ArticleCard } from "@velmo/protocol";
import { computed, onMounted, ref, watch } from "vue";
import { listArticles } from "../../core/calls/reading";
import { links } from "../../core/links";
import { useLoad } from "../../core/useLoad";
import { onShow } from "../../platform/pages/hooks";
import { navigateTo } from "../../platform/pages/stack";

export const modes = [
  { value: "EASY", label: "轻松" },
  { value: "FIT", label: "适合" },
  { value: "CHALLENGE", label: "挑战" },
  { value: "ALL", label: "全部" },
] as const;
type Mode = (typeof modes)[number]["value"];
const pageSize = 20;

/** The articles of a category, page by page. How hard they are is measured by the range that the learner has set. */
export function useArticles(categoryUid: string) {
  const mode = ref<Mode>("FIT");
  const askFor = (pageNum: number) => listArticles({ categoryUid, difficultyMode: mode.value, pageNum, pageSize });
  const first = useLoad(() => askFor(1));
  /** Those of the further pages. What comes for another list than that on the screen belongs to nothing. */
  const further = ref<ArticleCard[]>([]);
  const more = ref<"" | "loading" | "failed">("");
  let page = 1;
  const articles = computed(() => [...(first.reply.value?.list ?? []), ...further.value]);
  const hasAll = computed(() => articles.value.length >= (first.reply.value?.total ?? 0));

  async function reload() {
    first.reply.value = undefined;
    [further.value, more.value, page] = [[], "", 1];
    await first.load();
  }
  onMounted(reload);
  watch(mode, reload);

  async function loadMore() {
    const list = first.reply.value;
    if (!list || more.value === "loading" || hasAll.value) return;
    more.value = "loading";
    const next = await askFor(page + 1).catch(() => undefined);
    if (list !== first.reply.value) return;
    more.value = next ? "" : "failed";
    if (!next) return;
    page++;
    further.value.push(...next.list);
  }

  let hasOpenedRange = false;
  async function openRange() {
    hasOpenedRange = true;
    await navigateTo(links.readingRange());
  }
  onShow(() => {
    if (!hasOpenedRange) return undefined;
    hasOpenedRange = false;
    return reload();
  });
  return { mode, articles, first, more, hasAll, reload, loadMore, openRange };
}
