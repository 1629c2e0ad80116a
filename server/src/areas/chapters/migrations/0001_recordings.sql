ALTER TABLE "chapter_passages" ADD COLUMN "spans" jsonb DEFAULT '[]'::jsonb NOT NULL;--> statement-breakpoint
ALTER TABLE "chapter_readings" ADD COLUMN "audio_track" text;--> statement-breakpoint
ALTER TABLE "chapter_readings" ADD COLUMN "audio_ms" integer;