import type { BookLabelAssignment, BookRecord } from "@velmo/protocol";
import { hasTyped } from "../../core/displayScript";

/** A sentence shelf has textbooks beside a learner's own books, and her single favourites; those two stay as they are. */
export const isTextbook = ({ sys }: BookRecord) => sys === 1;
export const isEditable = (book: BookRecord) => !isTextbook(book) && book.id !== "0";

/** "all", "uncategorized", or a label's id. */
export type LabelFilter = string;
type Assignments = ReadonlyMap<string, BookLabelAssignment>;

const labelOf = (book: BookRecord, assignments: Assignments) =>
  String(assignments.get(String(book.id))?.labelId ?? "uncategorized");

export function filterShelfBooks(
  books: readonly BookRecord[],
  search: string,
  label: LabelFilter,
  assignments: Assignments,
) {
  return books.filter(
    (book) => hasTyped(book.bookName ?? "", search) && (label === "all" || labelOf(book, assignments) === label),
  );
}

/** How many books stand under each filter. */
export function countShelfLabels(books: readonly BookRecord[], assignments: Assignments): Record<LabelFilter, number> {
  const counts: Record<LabelFilter, number> = { all: books.length, uncategorized: 0 };
  for (const book of books) counts[labelOf(book, assignments)] = (counts[labelOf(book, assignments)] ?? 0) + 1;
  return counts;
}

/** Twelve characters that nobody takes for another: no I, O, 0 or 1. They are shown in groups, and typed so. */
export function shareCodeIn(typed: string): string | undefined {
  const code = typed.replace(/\s/g, "").toUpperCase();
  return /^[2-9A-HJ-NP-Z]{12}$/.test(code) ? code : undefined;
}
