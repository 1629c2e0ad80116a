ALTER TABLE "book_copies" DISABLE ROW LEVEL SECURITY;--> statement-breakpoint
DROP TABLE "book_copies" CASCADE;--> statement-breakpoint
ALTER TABLE "books" DROP CONSTRAINT "books_owner_id_request_id_unique";--> statement-breakpoint
DROP INDEX "book_words_word";--> statement-breakpoint
CREATE INDEX "books_owner" ON "books" USING btree ("owner_id");--> statement-breakpoint
CREATE INDEX "book_words_word" ON "book_words" USING btree ("word_id","book_id");--> statement-breakpoint
ALTER TABLE "books" DROP COLUMN "request_id";--> statement-breakpoint
CREATE VIEW "public"."book_entries" AS (
  select id, book_id, unit_id, word_id, position, null::integer as added_by from book_words
  union all
  select id, book_id, unit_id, word_id, 1000000 + id, account_id from added_words);