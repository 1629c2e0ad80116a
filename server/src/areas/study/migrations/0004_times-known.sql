UPDATE "word_states" s SET "known" = counted.times FROM (
	SELECT a.account_id, a.word_id, count(*) times FROM "answers" a JOIN "word_states" w USING (account_id, word_id)
	WHERE a.star > 2 AND a.day >= w.learned_on GROUP BY 1, 2
) counted WHERE s.account_id = counted.account_id AND s.word_id = counted.word_id;
