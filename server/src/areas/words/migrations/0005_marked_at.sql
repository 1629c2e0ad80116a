ALTER TABLE "word_states" RENAME COLUMN "changed_at" TO "marked_at";--> statement-breakpoint
ALTER TABLE "word_states" ALTER COLUMN "marked_at" DROP NOT NULL;--> statement-breakpoint
ALTER TABLE "word_states" ALTER COLUMN "marked_at" DROP DEFAULT;