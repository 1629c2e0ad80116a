-- He came on her first day of study, also to those who looked for him later.
UPDATE "pets" SET "born_on" = first.day
FROM (SELECT "account_id", min("day") AS day FROM "study_days" WHERE "coins" > 0 GROUP BY "account_id") first
WHERE first."account_id" = "pets"."account_id" AND first.day < "pets"."born_on";
