import type { BookWordEntry } from "@velmo/protocol";
import { hasOwnUnits } from "@velmo/rules";
import { computed, ref } from "vue";
import { sendAnswers } from "../../core/scoreSubmitQueue";
import { getBookTagWords, getBookUnitWords } from "../../core/calls/books";
import { links, sentenceBookSources, type BookQuery } from "../../core/links";
import { accountNumber } from "../../core/session";
import { useUnitLoad } from "./useUnitLoad";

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
  const isOthers = Boolean(query.userNo) && query.userNo !== accountNumber();
  const isShared = isOthers || Number(query.shareFlag) === 1;
  /** What she may do here; the server holds everybody to it. */
  const can = {
    /** Bring words in, and give words meanings of her own. */
    add: !isShared,
    /** Change and remove words and units. */
    change: isOwnKind && !isShared,
    /** Put words in order, and manage units one by one; in any other learner's book they are a list of tags. */
    order: hasUnits && !isShared,
  };

  // What the learner has tapped last: a failure is tried again there, and a slow reply for another unit is dropped.
  const wanted = ref((isOwnKind ? query.tagId?.match(/^[1-9]\d*$/)?.[0] : query.unitId) ?? "");

  const { reply, state, refusal, load } = useUnitLoad<Shown>(wanted, async () => {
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

  const units = computed(() => reply.value?.units ?? []);
  const unit = computed(
    () => units.value.find(({ key }) => key === (wanted.value || reply.value?.unit)) ?? units.value[0],
  );

  /** The open unit, as addresses name it. */
  const place = () => (isOwnKind ? { tagId: unit.value?.key } : { unitId: unit.value?.name });

  return {
    bookId,
    can,
    isOwnKind,
    /** The one that she is learning. */
    isStudied: !isOwnKind && !isShared && Number(query.studyFlag) === 1,
    userNo: query.userNo,
    wanted,
    reply,
    state,
    refusal,
    load,
    units,
    unit,
    /** Its sentences, and its texts: those of a system book's lessons. */
    sentences: () =>
      links.sentenceBook(isOwnKind ? sentenceBookSources.ownWordBookUnit : sentenceBookSources.wordBookUnit, {
        bookId,
        userNo: query.userNo,
        ...place(),
      }),
    lessons: () => links.sentenceBook(sentenceBookSources.lessons, { bookId, unitId: unit.value?.name }),
    /** Who has this link may read the book, and change nothing. */
    shared: () =>
      links.book({
        bookId,
        from: isOwnKind ? 1 : 0,
        ...place(),
        shareFlag: 1,
        userNo: isOwnKind ? query.userNo || accountNumber() : undefined,
      }),
  };
}
export type Book = ReturnType<typeof useBook>;
