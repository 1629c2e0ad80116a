CREATE TABLE "searched_words" (
	"word" text NOT NULL,
	"missing" boolean NOT NULL,
	"times" integer DEFAULT 1 NOT NULL,
	CONSTRAINT "searched_words_word_missing_pk" PRIMARY KEY("word","missing")
);
