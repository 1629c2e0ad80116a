DROP INDEX "added_words_book";--> statement-breakpoint
CREATE INDEX "added_words_unit" ON "added_words" USING btree ("unit_id");--> statement-breakpoint
CREATE INDEX "added_words_book" ON "added_words" USING btree ("book_id","account_id");