CREATE TABLE "printed_lists" (
	"key_hash" text PRIMARY KEY NOT NULL,
	"title" text NOT NULL,
	"file" "bytea" NOT NULL,
	"made_at" timestamp with time zone NOT NULL
);
