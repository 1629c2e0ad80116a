-- Where somebody who had come home deleted her account, the next one got a place that was taken.
update race_players set rank = placed.place
from (select race_id, account_id, row_number() over (partition by race_id order by rank, finished_at) place
  from race_players where rank is not null) placed
where race_players.race_id = placed.race_id and race_players.account_id = placed.account_id
  and placed.race_id in (select race_id from race_players where rank is not null group by race_id, rank having count(*) > 1);--> statement-breakpoint
ALTER TABLE "race_players" ADD CONSTRAINT "race_players_rank" UNIQUE("race_id","rank");
