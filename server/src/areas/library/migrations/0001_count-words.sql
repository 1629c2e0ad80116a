ALTER TABLE "library_words" ADD COLUMN "cards" integer DEFAULT 0 NOT NULL;--> statement-breakpoint
CREATE INDEX "library_cards_titles" ON "library_cards" USING gin ("title_terms");