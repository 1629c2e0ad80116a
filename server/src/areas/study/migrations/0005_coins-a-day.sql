ALTER TABLE "study_days" ADD COLUMN "coins" integer DEFAULT 0 NOT NULL;--> statement-breakpoint
INSERT INTO "study_days" ("account_id", "day", "learned", "reviewed", "coins") SELECT "account_id", "day", 0, 0, count(DISTINCT "word_id") FROM "answers" WHERE NOT "skip" GROUP BY 1, 2 ON CONFLICT ("account_id", "day") DO UPDATE SET "coins" = excluded."coins";
