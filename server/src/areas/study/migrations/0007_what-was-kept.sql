ALTER TABLE "study_days" ADD COLUMN "tested" integer DEFAULT 0 NOT NULL;--> statement-breakpoint
ALTER TABLE "study_days" ADD COLUMN "kept" integer DEFAULT 0 NOT NULL;