ALTER TABLE "group_members" ADD COLUMN "seen_message" integer DEFAULT 0 NOT NULL;--> statement-breakpoint
ALTER TABLE "study_groups" ADD COLUMN "was_open" boolean DEFAULT false NOT NULL;