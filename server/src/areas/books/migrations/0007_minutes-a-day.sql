ALTER TABLE "plans" ADD COLUMN "minutes" smallint;--> statement-breakpoint
ALTER TABLE "plans" ADD COLUMN "chosen_on" text;--> statement-breakpoint
ALTER TABLE "plans" ADD COLUMN "done_on" text;