import { sql, type SQL } from "drizzle-orm";

/**
 * Who sees which word of a book: everybody its own entries, and in a system book a learner those that she added.
 * Whatever reads, counts or plans a book's words joins on this.
 */
export const entriesSeenBy = (learnerId: number | SQL) =>
  sql`(select * from book_entries where added_by is null or added_by = ${learnerId})`;

/** Whose words a learner may study: those of system books, of her own, and of a group's that she has taken. `b` is the book. */
export const studiedBy = (learnerId: number) =>
  sql`(b.owner_id is null or b.owner_id = ${learnerId} or exists (select from user_books where account_id = ${learnerId} and book_id = b.id))`;

/**
 * The words of a book as rows (word_id, place), each once, to be ordered by place. The two personal lists are read
 * from the learner's own marks, the newest first; somebody else's own book is empty to her.
 */
export function wordsOf(learnerId: number, bookId: string): SQL {
  switch (bookId) {
    case "0":
    case "personal:collection":
      return sql`(select word_id, -word_no place from word_states where account_id = ${learnerId} and word_no is not null)`;
    case "personal:mistakes":
      return sql`(select word_id, array[-replace(answered_on, '-', '')::int, word_id] place from word_states where account_id = ${learnerId} and wrong)`;
    default:
      return sql`(select entry.word_id, min(array[u.position, entry.position]) place
        from books b join ${entriesSeenBy(learnerId)} entry on entry.book_id = b.id join units u on u.id = entry.unit_id
        where b.id = ${bookId} and ${studiedBy(learnerId)}
        group by entry.word_id)`;
  }
}

/** A book's words with what the learner's study says about each. Asked word by word, so it costs what the book holds and not what she ever learned. */
export function studiedWordsOf(learnerId: number, bookId: string): SQL {
  return sql`(select book.word_id, book.place, coalesce(s.familiarity, 0) familiarity, coalesce(s.repetition, 0) repetition, coalesce(s.wrong, false) wrong,
      s.learned_on, s.answered_on, s.due_on, coalesce(s.stage, 0) stage
    from ${wordsOf(learnerId, bookId)} book
    left join lateral (select * from word_states where account_id = ${learnerId} and word_id = book.word_id limit 1) s on true)`;
}
