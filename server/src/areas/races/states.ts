/*
 * Reads races from the database and reduces them to what one participant may see. The single query
 * `read` joins each race to the asking account's own player row, so a race without such a row
 * yields nothing; `openRace` answers that with a refusal, while `racesOf` lists whatever is found.
 * Both views then pass through `seenBy`, which picks her, the host and the winner out of the
 * players and lets `openWords` and `shownQuestion` cut the loaded words down to the present
 * question. Nothing is written here, and the present moment is handed in by the caller.
 */
import type { RacePlayer, RaceState, RaceSummary } from "@velmo/protocol";
import { sql } from "drizzle-orm";
import type { Queries } from "../../database/migrate.ts";
import { prepared } from "../../database/prepared.ts";
import { Refusal } from "../../http/refusal.ts";
import { faultOf, givenName, shownName, type GivenName } from "../accounts/names.ts";
import { shownQuestion, stageWords } from "./questions.ts";
import { openWords, type Placed } from "./rules.ts";
import type { races } from "./tables.ts";

/**
 * Assembled by `json_build_object` inside the query, so its moments arrive as JSON strings and not
 * as dates; `time` turns them into numbers.
 */
type Player = {
  id: number;
  name: GivenName;
  code: string | null;
  seat: number;
  joined: boolean;
  turn: number;
  cleared: number[];
  wrong: number;
  misses: number;
  waitsUntil: string | null;
  finishedAt: string | null;
  rank: number | null;
};
/**
 * The raw row, with every player's state and with the ids that pair words and meanings, so it goes
 * through `seenBy` before a learner gets it. `near` is null whenever the subquery finds no words:
 * the race is not running, she has not joined, or her turn has reached the number of words.
 */
export type OpenRace = Pick<
  typeof races.$inferSelect,
  "id" | "hostId" | "game" | "status" | "stake" | "units" | "words" | "pot" | "winnerId" | "winnerName" | "bonus"
> & { startAt: string | null; expiresAt: string; players: Player[]; near: Placed[] | null };

const longestListDays = 7;
/**
 * Also applies to the lookup by id, where it changes nothing, since an id matches one race at
 * most.
 */
const mostListed = 30;

export const lostRace = () => new Refusal("没有找到这场比赛");
/**
 * Tested before the cast to uuid, because Postgres raises an error on malformed text instead of
 * finding no row. Upper-case digits fail here too, though the cast would take them.
 */
export const isRaceId = (id: string) => /^[0-9a-f]{8}(-[0-9a-f]{4}){3}-[0-9a-f]{12}$/.test(id);

/** One race, with its players and the words of her stage. It exists for those who are invited, and for nobody else. */
export async function openRace(db: Queries, accountId: number, id: string): Promise<OpenRace> {
  const [race] = isRaceId(id) ? await read(db, accountId, sql`race.id = ${id}::uuid`) : [];
  // A malformed id, an unknown race and a race she is not invited to all end in the same refusal,
  // so the reply does not tell them apart.
  if (!race) throw lostRace();
  return race;
}
/** One race as a learner may see it. */
export const raceState = async (db: Queries, accountId: number, id: string, now: Date): Promise<RaceState> =>
  seenBy(accountId, await openRace(db, accountId, id), now);

/** Her own races, those she joined and those she is invited to, the newest first. */
export async function racesOf(db: Queries, accountId: number, now: Date): Promise<RaceSummary[]> {
  // Counts back 7 × 86,400,000 ms from this very moment, not from the start of a day.
  const since = new Date(now.getTime() - longestListDays * 86_400_000);
  const found = await read(db, accountId, sql`race.made_at > ${since.toISOString()}::timestamptz`);
  return found.map((race) => seenBy(accountId, race, now));
}

/** With the words of her present stage; before its last one also those of the next, which her answer opens. */
const read = (db: Queries, accountId: number, which: ReturnType<typeof sql>) =>
  prepared<OpenRace>(
    db,
    sql`
    select race.id, host_id "hostId", game, status, stake, units, words, pot, winner_id "winnerId", winner_name "winnerName", bonus,
      start_at "startAt", expires_at "expiresAt",
      (select json_agg(json_build_object('id', player.account_id, 'name', ${givenName}, 'code', home.code, 'seat', player.seat, 'joined', player.joined_at is not null,
          'turn', player.turn, 'cleared', player.cleared, 'wrong', player.wrong, 'misses', player.misses, 'waitsUntil', player.waits_until, 'finishedAt', player.finished_at, 'rank', player.rank) order by player.seat)
        from race_players player join accounts account on account.id = player.account_id left join pet_homes home on home.account_id = account.id
        where player.race_id = race.id) players,
      (select json_agg(json_build_object('position', position, 'word', word, 'meaning', meaning, 'wordId', word_id, 'choiceId', choice_id, 'others', others) order by position)
        from race_words where race_id = race.id and race.status = 'running' and me.joined_at is not null and me.turn < race.words
          and position / ${stageWords}::int in (me.turn / ${stageWords}::int, (me.turn + 1) / ${stageWords}::int)) near
    from races race join race_players me on me.race_id = race.id and me.account_id = ${accountId}
    where ${which} order by race.made_at desc limit ${mostListed}`,
  );

/**
 * Null becomes undefined, which lets `playerOf` leave the elapsed time undefined for someone who
 * has not finished.
 */
const time = (moment: string | null) => (moment === null ? undefined : new Date(moment).getTime());

export function seenBy(accountId: number, race: OpenRace, now: Date): RaceSummary {
  const { game, status, stake, words, players } = race;
  // Holds because `read` joins on this account's player row. Whoever calls this with a race from
  // elsewhere must see to it that she is among its players, or reading `me.joined` and `me.turn`
  // fails.
  const me = players.find(({ id }) => id === accountId)!;
  const host = players.find(({ id }) => id === race.hostId);
  const winner = players.find(({ id }) => id === race.winnerId);
  const startAt = time(race.startAt);
  // A running race may still be counting down: until `startAt` is reached `current` stays null,
  // although `near` has already been loaded. A missing start compares as false and so keeps the
  // words hidden as well.
  const isPlaying = status === "running" && me.joined && now.getTime() >= startAt!;
  // `near` can span two stages when her next answer opens a new one, so it must be narrowed to her
  // present turn before anything is shown.
  const open = isPlaying && race.near ? openWords(game, me, race.near) : [];
  // In the lobby the pot is worked out from those who have joined: with a stake of 10 and three of
  // four players in, it reads 30. After that the stored pot counts. The stored winner's name
  // stands in when the winner is not found among the players, as when `winnerId` has become null.
  return {
    id: race.id,
    status,
    game,
    rewardMode: "coins",
    stake,
    pot: status === "lobby" ? stake * players.filter(({ joined }) => joined).length : race.pot,
    bonus: race.bonus,
    total: words,
    turn: me.turn,
    current: open.length ? { stage: Math.floor(me.turn / stageWords) + 1, ...shownQuestion(game, open) } : null,
    players: players.map((player) => playerOf(player, accountId, race)),
    joined: me.joined,
    host: race.hostId === accountId,
    finished: me.finishedAt !== null,
    won: race.winnerId === accountId,
    timedOut: isLate(me, status),
    winnerName: winner ? shownName(winner.name) : race.winnerName,
    units: race.units.filter((unit) => !faultOf(unit)),
    startAt,
    expiresAt: time(race.expiresAt)!,
    serverNow: now.getTime(),
    ...(me.waitsUntil && { answersFrom: time(me.waitsUntil) }),
    hostName: host ? shownName(host.name) : "",
    hostCode: host?.code ?? "",
  };
}

/**
 * Someone invited who never joined is not late, and nobody is while the race is still running.
 */
const isLate = (player: Player, status: RaceState["status"]) =>
  status === "finished" && player.joined && player.finishedAt === null;

/**
 * Rank 0 stands for no place yet. The elapsed time runs from the common start of the race, not
 * from when the player joined.
 */
function playerOf(player: Player, accountId: number, race: OpenRace): RacePlayer {
  const { name, seat, joined, rank, turn } = player;
  const finishedAt = time(player.finishedAt);
  return {
    name: shownName(name),
    seat,
    joined,
    me: player.id === accountId,
    host: player.id === race.hostId,
    rank: rank ?? 0,
    progress: turn,
    finishedAt,
    elapsedMs: finishedAt && finishedAt - time(race.startAt)!,
    timedOut: isLate(player, race.status),
  };
}
