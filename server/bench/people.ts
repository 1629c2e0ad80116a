import { sql } from "drizzle-orm";
import { signIn } from "../src/areas/accounts/sessions.ts";
import { addDays } from "../src/areas/study/days.ts";
import { studyDay } from "../src/clock.ts";
import type { Database } from "../src/database/migrate.ts";

export const bookId = "99999";

/** A unit of 60 words, and enough others for a learner of ten thousand, whatever the content holds. */
export async function addBook(db: Database) {
  await db.execute(sql`insert into words (word, taught, brief, "row", record)
    select 'benchword ' || n, true, brief, "row", record from generate_series(1, 10000) n, (select * from words where word = 'apple') apple`);
  await db.execute(sql`insert into books (id, name) values (${bookId}, 'Bench')`);
  await db.execute(
    sql`insert into units (book_id, name, position) select ${bookId}, 'Unit ' || n, n from generate_series(1, 5) n`,
  );
  await db.execute(sql`insert into book_words (book_id, unit_id, word_id, position)
    select ${bookId}, u.id, w.id, w.turn from units u join (select id, row_number() over (order by id) turn from words where word like 'benchword %') w
      on w.turn between (u.position - 1) * 60 + 1 and u.position * 60 where u.book_id = ${bookId}`);
}

/** Learners with so many words behind them, learned over the last hundred days and due over the next hundred. */
export async function addLearners(db: Database, name: string, count: number, learnedWords: number) {
  const today = studyDay(new Date());
  const days = sql.param(Array.from({ length: 200 }, (_, n) => addDays(today, n - 99)));
  await db.execute(sql`insert into accounts (user_no) select ${name} || n from generate_series(1, ${count}::int) n`);
  await db.execute(
    sql`insert into plans (account_id, main_book_id) select id, ${bookId} from accounts where user_no like ${`${name}%`}`,
  );
  await db.execute(sql`insert into word_states (account_id, word_id, repetition, learned_on, answered_on, due_on, stability, difficulty)
    select a.id, w.id, 3, (${days}::text[])[1 + w.id % 90], (${days}::text[])[91 + w.id % 9], (${days}::text[])[100 + w.id % 100], 10, 5
    from accounts a cross join (select id from words where word like 'benchword %' order by id limit ${learnedWords}) w where a.user_no like ${`${name}%`}`);
  await db.execute(sql`insert into answers (account_id, word_id, star, kind, day, request_id, at)
    select account_id, word_id, 3, 'review', answered_on, 'old ' || word_id, now() from word_states where account_id in (select id from accounts where user_no like ${`${name}%`})`);
  // Otherwise the database does it by itself in the middle of the next measurement.
  await db.execute(sql`vacuum analyze`);
}

export async function tokensOf(db: Database, name: string, count: number) {
  const { rows } = await db.execute<{ id: number }>(
    sql`select id from accounts where user_no like ${`${name}%`} order by id limit ${count}`,
  );
  return Promise.all(rows.map(async ({ id }) => ({ id, token: (await signIn(db, id, new Date())).accessToken })));
}
