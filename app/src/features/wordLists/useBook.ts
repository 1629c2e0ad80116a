import type { BookWordEntry } from "@velmo/protocol";
import { hasOwnUnits } from "@velmo/rules";
import { computed, ref } from "vue";
import { sendAnswers } from "../../core/scoreSubmitQueue";
import { getBookTagWords, getBookUnitWords } from "../../core/calls/books";
import type { BookQuery } from "../../core/links";
import { useLoad } from "../../core/useLoad";

/** A system book's unit is asked for by name, that of a learner's book by its number. */
export type Unit = { key: string; name: string };
type Shown = {
  asked: string;
  unit: string;
  bookName: string;
  units: Unit[];
  list: BookWordEntry[];
  hasPage: boolean;
  hasPassage: boolean;
};

/** A word book, unit by unit. */
export function useBook(query: BookQuery) {
  const bookId = query.bookId ?? "";
  const hasUnits = hasOwnUnits(bookId);
  /** Some learner's own, not a system book. */
  const isOwnKind = hasUnits || Number(query.from) > 0;
  const isShared = Boolean(query.userNo) || Number(query.shareFlag) === 1;
  /** Only here may words and units be changed; the server holds everybody to it. */
  const isOwn = isOwnKind && !isShared;
  /** Its units are managed one by one; those of any other own or shared book are a list of tags. */
  const isOwnUnitBook = isOwn && hasUnits;

  // What the learner has tapped last: a failure is tried again there, and a slow reply for another unit is dropped.
  const wanted = ref((isOwnKind ? query.tagId?.match(/^[1-9]\d*$/)?.[0] : query.unitId) ?? "");

  const {
    reply,
    state: loadState,
    load,
  } = useLoad<Shown>(async () => {
    const unit = wanted.value;
    await sendAnswers();
    if (isOwnKind) {
      const { bookName, tags, curTagId, list } = await getBookTagWords({
        bookId,
        ...(unit && { tagId: unit }),
        ...(query.userNo && { userNo: query.userNo }),
      });
      const units = tags.map(({ id, tag }) => ({ key: String(id), name: tag }));
      return {
        asked: unit,
        unit: String(curTagId || units[0]?.key || ""),
        bookName,
        units,
        list,
        hasPage: false,
        hasPassage: false,
      };
    }
    const shown = await getBookUnitWords({
      bookId,
      unitName: unit,
      isWordBook: Number(query.studyFlag) === 1 ? 1 : 0,
      ...(query.userNo && { shareUserNo: query.userNo }),
    });
    return {
      ...shown,
      asked: unit,
      unit: shown.unitName,
      units: shown.units.map((name) => ({ key: name, name })),
      hasPassage: shown.hasPassage === 2,
    };
  });

  const underWay = ref(0);
  async function loadData() {
    underWay.value++;
    try {
      await load();
    } finally {
      underWay.value--;
    }
  }
  /** Of the wanted unit. While another one's words are all there is, they don't stand under its name. */
  const state = computed(() => {
    if (!reply.value || [reply.value.asked, reply.value.unit].includes(wanted.value)) return loadState.value;
    return underWay.value ? "loading" : "error";
  });

  const units = computed(() => reply.value?.units ?? []);
  const unit = computed(
    () => units.value.find(({ key }) => key === (wanted.value || reply.value?.unit)) ?? units.value[0],
  );

  return {
    bookId,
    isOwnKind,
    isOwn,
    isOwnUnitBook,
    isShared,
    userNo: query.userNo,
    wanted,
    reply,
    state,
    loadData,
    units,
    unit,
  };
}
export type Book = ReturnType<typeof useBook>;
