import { hasOwnUnits } from "@velmo/rules";
import { computed, ref } from "vue";
import {
  getSentenceBookUnits,
  getSentenceUnitList,
  getSystemSentenceBookUnits,
  getSystemSentenceUnitList,
  listSavedSentences,
} from "../../core/calls/sentences";
import { learnerKey } from "../../core/kept";
import { sentenceBookSources as sources, type SentenceBookQuery } from "../../core/links";
import { readStored, writeStored } from "../../platform/storage";
import { useUnitLoad } from "../wordLists";

/** A sentence book, unit by unit. */
export function useSentenceBook({ from, bookId = "", unitId, tagId, userNo }: SentenceBookQuery) {
  const isSaved = from === sources.saved || bookId === "0";
  /** As it came with the textbook, whatever she has made of it. */
  const isPrinted = from === sources.lessons;
  /** Her own books' units are called by their numbers. */
  const hasTags = from === sources.ownWordBookUnit || from === sources.own;
  /** Its units are made and moved one by one; those of any other book of hers are one list. */
  const isManaged = hasTags && hasOwnUnits(bookId);

  const lastUnitKey = () => learnerKey(`lastSentenceBookUnit:${isPrinted ? "sys" : "book"}:${bookId}`);
  // What she has tapped last: a failure is tried again there, and a slow reply for another unit is dropped.
  const wanted = ref((hasTags ? tagId : unitId) ?? "");

  const { reply, state, refusal, load } = useUnitLoad(wanted, async () => {
    const asked = wanted.value;
    if (isSaved)
      return {
        asked,
        units: [],
        canEdit: false,
        ...(await listSavedSentences()),
        unit: "",
        bookName: "",
        name: "我的句子",
      };
    const { bookName, selfBook, units } = isPrinted
      ? { ...(await getSystemSentenceBookUnits({ bookId })), selfBook: false }
      : await getSentenceBookUnits({ bookId, userNo });
    const called = (key: unknown) => units.find((one) => String(one.unitId) === String(key));
    const unit = called(asked) ?? called(readStored(lastUnitKey())) ?? units[0];
    const read = isPrinted ? getSystemSentenceUnitList : getSentenceUnitList;
    const list = unit ? await read({ bookId, unitId: unit.unitId, userNo }) : { sentences: [] };
    if (unit) writeStored(lastUnitKey(), String(unit.unitId));
    return {
      asked,
      canEdit: selfBook,
      units: units.map(({ unitId: key, unitName, sentenceCount }) => ({
        key: String(key),
        name: unitName,
        count: sentenceCount,
      })),
      ...list,
      unit: String(unit?.unitId ?? ""),
      bookName,
      name: unit?.unitName ?? "",
    };
  });

  const units = computed(() => reply.value?.units ?? []);

  return {
    bookId: isSaved ? "0" : bookId,
    userNo,
    isSaved,
    isPrinted,
    hasTags,
    isManaged,
    wanted,
    reply,
    state,
    refusal,
    load,
    units,
    unit: computed(() => units.value.find(({ key }) => key === (wanted.value || reply.value?.unit))),
    canEdit: computed(() => reply.value?.canEdit ?? false),
  };
}
export type SentenceBook = ReturnType<typeof useSentenceBook>;
