ALTER TABLE "pet_referrals" ADD COLUMN "is_told" boolean DEFAULT true NOT NULL;--> statement-breakpoint
ALTER TABLE "pet_visits" ADD COLUMN "gave" text;--> statement-breakpoint
ALTER TABLE "pet_visits" ADD COLUMN "gave_at" timestamp with time zone;--> statement-breakpoint
CREATE INDEX "pet_referrals_news" ON "pet_referrals" USING btree ("inviter_id") WHERE not is_told;