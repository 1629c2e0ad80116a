-- A database from before this has the table already; it used to come with the area study.
CREATE TABLE IF NOT EXISTS "plans" (
	"account_id" integer PRIMARY KEY NOT NULL CONSTRAINT "plans_account_id_accounts_id_fk" REFERENCES "public"."accounts"("id") ON DELETE cascade,
	"main_book_id" text,
	"day_count" integer DEFAULT 20 NOT NULL,
	"review_count" integer DEFAULT 0 NOT NULL,
	"study_model" smallint DEFAULT 0 NOT NULL
);
