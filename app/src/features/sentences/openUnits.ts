/*
 * Opens the unit list of a sentence book and resolves with the key of the unit she picks. A
 * managed book that she may edit gets BookUnitPanel; any other gets TagEditor, for which this code
 * supplies the loading and saving. Edits are reported through changed, separately from the choice.
 */
import type { UnitTag } from "@velmo/protocol";
import { getSentenceBookUnits, getSystemSentenceBookUnits, saveSentenceUnits } from "../../core/calls/sentences";
import { ask } from "../../platform/pages/over";
import { BookUnitPanel } from "../books";
import { TagEditor, type ListedTag } from "../wordLists";
import type { SentenceBook } from "./useSentenceBook";

type Choose = (key: string) => void;

/**
 * All units of a book, with what each holds. Answers with the one that she wants to see; `changed` hears that her own are
 * others now, and which one she edited last.
 */
export function openUnits(book: SentenceBook, changed: (edited?: UnitTag) => Promise<unknown>) {
  const { bookId, isPrinted, unit } = book;
  if (book.isManaged && book.canEdit.value)
    return ask(BookUnitPanel, (choose: Choose) => ({
      bookId,
      kind: "sentence" as const,
      current: unit.value?.key,
      // The panel hands over a whole unit, while the answer is a string key, as with TagEditor.
      onSelect: ({ id }) => choose(String(id)),
      onChanged: () => changed(),
    }));
  return ask(TagEditor, (choose: Choose) => ({
    bookId,
    current: unit.value?.key ?? "",
    canEdit: book.canEdit.value && book.hasTags,
    source: {
      async load(): Promise<ListedTag[]> {
        // A printed book is looked up by its id alone; otherwise userNo says whose units are
        // meant.
        const { units } = await (isPrinted
          ? getSystemSentenceBookUnits({ bookId })
          : getSentenceBookUnits({ bookId, userNo: book.userNo }));
        return units.map(({ unitId, unitName, sentenceCount }) => ({
          id: unitId,
          tag: unitName,
          contents: `${sentenceCount} 句`,
        }));
      },
      // The whole list is sent as one JSON string, with tag renamed back to unitName.
      save: (tags: readonly ListedTag[]) =>
        saveSentenceUnits({
          bookId,
          tagIdsSen: JSON.stringify(tags.map(({ id, tag, takes }) => ({ unitId: id, unitName: tag, takes }))),
        }),
    },
    onSelect: choose,
    onSaved: changed,
  }));
}
