DROP INDEX "word_states_due";--> statement-breakpoint
DROP INDEX "word_states_learned";--> statement-breakpoint
CREATE INDEX "word_states_due" ON "word_states" USING btree ("account_id","due_on") WHERE due_on is not null;--> statement-breakpoint
CREATE INDEX "word_states_learned" ON "word_states" USING btree ("account_id","learned_on") WHERE learned_on is not null;