ALTER TABLE "words" DROP COLUMN "uk";--> statement-breakpoint
ALTER TABLE "words" DROP COLUMN "us";