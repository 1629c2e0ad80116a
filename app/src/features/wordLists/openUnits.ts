import type { UnitTag } from "@velmo/protocol";
import { ask } from "../../platform/pages/over";
import { BookUnitPanel } from "../books";
import TagEditor from "./TagEditor.vue";
import UnitProgress, { type UnitAction } from "./UnitProgress.vue";
import type { Book } from "./useBook";

type Choose = (key: string) => void;

/**
 * All units of a book, as its kind has them. Answers with the one that she wants to see. Meanwhile their owner may
 * change them (`changed` hears which one last), and from the book that she is learning `actions` start.
 */
export function openUnits(book: Book, changed: (edited?: UnitTag) => Promise<unknown>, actions: () => UnitAction[]) {
  const { bookId, userNo, unit, can } = book;
  if (can.order)
    return ask(BookUnitPanel, (choose: Choose) => ({
      bookId,
      kind: "word" as const,
      current: unit.value?.key,
      onSelect: ({ id }) => choose(String(id)),
      // The first unit of a new book is the one to fill.
      onChanged: ({ units: [first, second] }) =>
        first && !second && !book.units.value.length ? choose(String(first.id)) : changed(),
    }));
  if (book.isOwnKind)
    return ask(TagEditor, (choose: Choose) => ({
      bookId,
      userNo,
      current: unit.value?.key ?? "",
      canEdit: can.change,
      onSelect: choose,
      onSaved: changed,
    }));
  return ask(UnitProgress, (choose: Choose) => ({
    bookId,
    current: unit.value?.name ?? "",
    actions: actions(),
    onSelect: choose,
  }));
}
