CREATE TABLE "phrase_ways" (
	"way" text NOT NULL,
	"word_id" integer NOT NULL,
	"cost" smallint NOT NULL,
	CONSTRAINT "phrase_ways_way_word_id_pk" PRIMARY KEY("way","word_id")
);
--> statement-breakpoint
ALTER TABLE "words" ADD COLUMN "taught_place" integer DEFAULT 0 NOT NULL;--> statement-breakpoint
ALTER TABLE "phrase_ways" ADD CONSTRAINT "phrase_ways_word_id_words_id_fk" FOREIGN KEY ("word_id") REFERENCES "public"."words"("id") ON DELETE cascade ON UPDATE no action;