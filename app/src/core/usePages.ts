import { computed, ref } from "vue";
import { noteMistake } from "./mistakes";
import { useLoad } from "./useLoad";

const size = 20;
/** The server sends no more at once. */
const mostPages = 50;

export type PageAsked = { pageNum: number; pageSize: number; mixedCursor: string | null };
type PageOf<Entry> = { list: Entry[]; total: number; nextCursor?: string | null; hasMore?: boolean };
type Shown<Entry> = PageOf<Entry> & { pagesRead: number; isWhole: boolean };

const isLast = ({ hasMore, total }: PageOf<unknown>, read: number) =>
  hasMore === undefined ? read >= total : !hasMore;

/**
 * A list that comes in pages. Loaded anew, when she comes back to it, it brings as many entries as were shown, so that
 * nothing moves under her finger. An entry never stands there twice, and none is left out when others were removed.
 */
export function usePages<Entry extends object>(
  ask: (page: PageAsked) => Promise<PageOf<Entry>>,
  keyOf: (entry: Entry) => string,
) {
  /** How the next page is doing: a failed one waits until she asks for it again. */
  const more = ref<"ready" | "loading" | "failed">("ready");
  let removed = 0;
  /** What the next load is to bring: all that is shown, the beginning, or nothing. */
  let wanted: "shown" | "first" | "none" = "shown";

  const { reply, state, refusal, load } = useLoad(read);

  async function read(): Promise<Shown<Entry> | undefined> {
    const what = wanted;
    wanted = "shown";
    if (what === "none") return undefined;
    const pagesRead = what === "first" ? 1 : Math.min(mostPages, Math.ceil((reply.value?.list.length || 1) / size));
    const pageSize = pagesRead * size;
    const page = await ask({ pageNum: 1, pageSize, mixedCursor: null });
    more.value = "ready";
    removed = 0;
    return { ...page, pagesRead, isWhole: isLast(page, pageSize) };
  }

  async function loadMore() {
    const shown = reply.value;
    if (!shown || shown.isWhole || more.value === "loading") return;
    more.value = "loading";
    // What was removed has drawn the server's pages up.
    const pageNum = Math.max(1, shown.pagesRead + 1 - Math.ceil(removed / size));
    try {
      const { list, ...rest } = await ask({ pageNum, pageSize: size, mixedCursor: shown.nextCursor ?? null });
      if (shown !== reply.value) return;
      const known = new Set(shown.list.map(keyOf));
      for (const entry of list) {
        const key = keyOf(entry);
        if (!known.has(key)) shown.list.push(entry);
        known.add(key);
      }
      Object.assign(shown, rest, { pagesRead: pageNum, isWhole: isLast({ list, ...rest }, pageNum * size) });
      removed = 0;
      more.value = "ready";
    } catch (error) {
      noteMistake(error);
      if (shown === reply.value) more.value = "failed";
    }
  }

  /** The server has let it go already. */
  function remove(entry: Entry) {
    const shown = reply.value;
    const place = shown?.list.findIndex((other) => keyOf(other) === keyOf(entry)) ?? -1;
    if (!shown || place < 0) return;
    shown.list.splice(place, 1);
    shown.total = Math.max(0, shown.total - 1);
    removed++;
  }

  /** Another question. Nothing of the last answer stays, or all of it until the new one is there. */
  function restart({ keep = false } = {}) {
    wanted = "first";
    if (!keep) reply.value = undefined;
    return load();
  }

  /** No question any more: an answer that is still on its way comes too late. */
  function drop() {
    wanted = "none";
    return load();
  }

  return {
    entries: computed(() => reply.value?.list ?? []),
    total: computed(() => reply.value?.total ?? 0),
    isWhole: computed(() => reply.value?.isWhole ?? false),
    state,
    refusal,
    load,
    restart,
    drop,
    more,
    loadMore,
    remove,
  };
}
