/*
 * Loads the categories and then the columns of all of them at once, and keeps which category is
 * chosen. A column asked for elsewhere waits in storage until `takeAskedColumn` finds it among the
 * loaded ones and turns to its category.
 */
import type { Category, Column, ColumnGroup } from "@velmo/protocol";
import { computed, ref } from "vue";
import { listCategories, listColumns } from "../../core/calls/media";
import { useLoad } from "../../core/useLoad";
import { readStored, removeStored, writeStored } from "../../platform/storage";

const askedColumnKey = "youtube-open-channel";
/** The media tab opens this column when it is shown next. */
export const askForColumn = (channelId: string) => writeStored(askedColumnKey, channelId);

type MainCategory = Category & { children: ColumnGroup[] };
type Catalogue = { categories: MainCategory[]; missing: number };

/** Films and sound programmes by category and column. A category that doesn't come leaves the others in place. */
export function useCatalogue() {
  const { reply, state, refusal, load } = useLoad(ask, "mediaCatalogue");

  async function ask(): Promise<Catalogue> {
    const categories = await listCategories();
    const answers = await Promise.allSettled(categories.map(({ categoryId }) => listColumns({ categoryId })));
    // Taken from the reply before this one, so that a category whose request fails now can keep
    // its former columns.
    const known = new Map(reply.value?.categories.map((category) => [category.categoryId, category]));
    const failures = answers.filter((answer) => answer.status === "rejected");
    // Some failures are tolerated, but when all requests fail the load itself fails. Without any
    // category there is no failure to throw.
    if (failures.length && failures.length === answers.length) throw failures[0]!.reason as Error;
    const came = answers.map((answer, place) =>
      answer.status === "fulfilled" ? answer.value : known.get(categories[place]!.categoryId),
    );
    // A category that came without columns is dropped but isn't missing. Of three, one filled, one
    // empty and one failed and unknown give one category and `missing: 1`.
    return {
      categories: came.filter((category): category is MainCategory => Boolean(category?.children.length)),
      missing: came.filter((category) => !category).length,
    };
  }

  const categories = computed(() => reply.value?.categories ?? []);
  const chosen = ref("");
  const category = computed({
    // The choice is kept as an id, so it outlives a reload that brings new objects; an unknown id
    // falls back to the first category.
    get: () => categories.value.find(({ categoryId }) => categoryId === chosen.value) ?? categories.value[0],
    set: (wanted) => (chosen.value = wanted?.categoryId ?? ""),
  });

  /** The column that another page asked for, once it is there. */
  function takeAskedColumn(): Column | undefined {
    const asked = readStored<string>(askedColumnKey);
    if (!asked) return undefined;
    for (const main of categories.value)
      for (const { columns } of main.children)
        for (const column of columns)
          if (column.channelId === asked) {
            // Forgotten once found; until then the wish stays stored for a later call.
            removeStored(askedColumnKey);
            category.value = main;
            return column;
          }
    return undefined;
  }

  return {
    state,
    refusal,
    load,
    categories,
    category,
    missing: computed(() => reply.value?.missing ?? 0),
    takeAskedColumn,
  };
}
