import type { Body, RaceState } from "@velmo/protocol";
import { and, eq, inArray, isNotNull, isNull, lte, sql } from "drizzle-orm";
import type { Database, Queries } from "../../database/migrate.ts";
import { prepared } from "../../database/prepared.ts";
import { studyDay } from "../../clock.ts";
import { Refusal } from "../../http/refusal.ts";
import { holdLearner } from "../accounts/accounts.ts";
import type { Learner } from "../accounts/learner.ts";
import { shownName } from "../accounts/names.ts";
import { earn, earnOnce, spend } from "../coins/coins.ts";
import { friendWith } from "../friends/friendships.ts";
import { noteDeeds } from "../pet/deeds.ts";
import { bonusFor, countdownMs, judged, lobbyMs, openWords, raceMs, type Runner } from "./rules.ts";
import { isRaceId, lostRace, openRace, raceState, seenBy, type OpenRace } from "./states.ts";
import { onePlace, racePlayers, races, raceWords } from "./tables.ts";
import { drawWords } from "./words.ts";

/*
 * A stake is paid with joining and goes back, to the winner or, when nobody comes home in time, out of play. Whoever
 * changes a race holds its row first, and then a learner's. Those who run hold nothing: their places are their own.
 */

type Race = typeof races.$inferSelect;

const after = (now: Date, ms: number) => new Date(now.getTime() + ms);
const isOpen = ["lobby", "running"] as const;

async function holdRace(turn: Queries, id: string): Promise<Race> {
  const [race] = await turn.select().from(races).where(eq(races.id, id)).for("no key update");
  if (!race) throw lostRace();
  return race;
}
const playerIn = (raceId: string, accountId: number) =>
  and(eq(racePlayers.raceId, raceId), eq(racePlayers.accountId, accountId));
const whoJoined = (turn: Queries, raceId: string) =>
  turn
    .select()
    .from(racePlayers)
    .where(and(eq(racePlayers.raceId, raceId), isNotNull(racePlayers.joinedAt)));

/** Whoever isn't invited hears no more than that there is no such race. */
async function heldWithPlayer(turn: Queries, accountId: number, id: string) {
  if (!isRaceId(id)) throw lostRace();
  const [player] = await turn.select().from(racePlayers).where(playerIn(id, accountId));
  if (!player) throw lostRace();
  return { race: await holdRace(turn, id), player };
}

const payStake = (turn: Queries, accountId: number, { id, stake }: Pick<Race, "id" | "stake">, at: Date) =>
  spend(turn, accountId, stake, { reason: "race_stake", reference: id, requestId: id, at });

/** Answers with the race's id. */
export async function makeRace(turn: Queries, host: Learner, wish: Body<"/kq/seed/zolu/race-create">, now: Date) {
  const friends = new Set<number>();
  for (const code of wish.friendCodes) friends.add(await friendWith(turn, host.id, code));
  const words = await drawWords(turn, host, wish);
  await holdLearner(turn, host.id);
  const { game, stake, units } = wish;
  const made = {
    hostId: host.id,
    game,
    stake,
    units,
    words: words.length,
    madeAt: now,
    expiresAt: after(now, lobbyMs),
  };
  const [race] = await turn.insert(races).values(made).returning();
  const raceId = race!.id;
  await payStake(turn, host.id, race!, now);
  await turn.insert(raceWords).values(words.map((word, position) => ({ raceId, position, ...word })));
  const players = [host.id, ...friends].map((accountId, place) => ({ raceId, accountId, seat: place + 1 }));
  await turn.insert(racePlayers).values(players.map((player, place) => ({ ...player, joinedAt: place ? null : now })));
  return raceId;
}

export async function joinRace(turn: Queries, accountId: number, id: string, now: Date) {
  const { race } = await heldWithPlayer(turn, accountId, id);
  const joined = await turn
    .update(racePlayers)
    .set({ joinedAt: now })
    .where(and(playerIn(id, accountId), isNull(racePlayers.joinedAt)))
    .returning({ seat: racePlayers.seat });
  if (!joined.length) return;
  if (race.status !== "lobby" || now >= race.expiresAt) throw new Refusal("比赛已经开始或取消了，来不及加入");
  await holdLearner(turn, accountId);
  await payStake(turn, accountId, race, now);
}

export async function startRace(turn: Queries, accountId: number, id: string, now: Date) {
  const { race } = await heldWithPlayer(turn, accountId, id);
  if (race.hostId !== accountId) throw new Refusal("只有发起人可以开始比赛");
  if (race.status === "running") return;
  if (race.status !== "lobby" || now >= race.expiresAt) throw new Refusal("这场比赛已经结束了");
  const { length } = await whoJoined(turn, id);
  if (length < 2) throw new Refusal("至少两人加入后可以开赛");
  const startAt = after(now, countdownMs);
  const begun = { startAt, expiresAt: after(startAt, raceMs(race.words)), pot: race.stake * length };
  await turn
    .update(races)
    .set({ status: "running", ...begun })
    .where(eq(races.id, id));
}

export async function cancelRace(turn: Queries, accountId: number, id: string, now: Date) {
  const { race } = await heldWithPlayer(turn, accountId, id);
  if (race.hostId !== accountId) throw new Refusal("只有发起人可以取消比赛");
  if (race.status === "cancelled") return;
  if (race.status !== "lobby") throw new Refusal("比赛已经开始，不能取消了");
  await giveBack(turn, race, now);
}

async function giveBack(turn: Queries, { id, stake }: Race, now: Date) {
  for (const { accountId } of await whoJoined(turn, id))
    await earn(turn, accountId, stake, { reason: "race_back", reference: id, requestId: id, at: now });
  await turn.update(races).set({ status: "cancelled" }).where(eq(races.id, id));
  await turn.delete(raceWords).where(eq(raceWords.raceId, id)); // nobody will be asked them any more
}

/**
 * Only the winner waits for the disk, as coins are moved for her. Should the power fail in that moment, others answer one
 * word again.
 */
const commitSoon = sql`set_config('synchronous_commit', case when rank = 1 then current_setting('synchronous_commit') else 'off' end, true)`;

/**
 * Moves her on, or answers nothing when she no longer stood where her answer was judged: each answer changes one of the
 * two numbers. With `finishedAt` she is home and has her place, and the last one ends the race.
 */
async function move(db: Queries, accountId: number, raceId: string, from: Runner, to: Runner, finishedAt?: Date) {
  const race = sql`${raceId}::uuid`;
  const atHome =
    finishedAt &&
    sql`, finished_at = ${finishedAt.toISOString()}::timestamptz,
      rank = 1 + coalesce((select max(rank) from race_players where race_id = ${race}), 0)`;
  const inTime = finishedAt && sql`and exists (select from races where id = ${race} and status = 'running')`;
  const step = sql`
    update race_players set turn = ${to.turn}, cleared = ${sql.param(to.cleared)}::int[], wrong = ${to.wrong}, misses = ${to.misses},
      waits_until = ${to.waitsUntil?.toISOString() ?? null}::timestamptz ${atHome}
    where race_id = ${race} and account_id = ${accountId} and turn = ${from.turn} and wrong = ${from.wrong} ${inTime}
    returning rank, ${commitSoon}`;
  const lastStep = sql`
    with home as (${step}), over as (update races set status = 'finished' where id = ${race}
      and (select rank from home) >= (select count(*) from race_players where race_id = ${race} and joined_at is not null))
    select rank from home`;
  const [moved] = await prepared<{ rank: number | null }>(db, finishedAt ? lastStep : step);
  return moved;
}

/**
 * Judges an answer by the server's clock, and shows the race after it. Hundreds come in the same second, so only her last
 * word holds the race, and where another answer of hers was quicker, this looks again.
 */
export async function answerRace(
  db: Database,
  accountId: number,
  { raceId, ...answer }: Omit<Body<"/kq/seed/zolu/race-answer">, "account">,
  now: Date,
): Promise<RaceState & { acceptedAnswer: boolean }> {
  const race = await openRace(db, accountId, raceId);
  const player = race.players.find(({ id }) => id === accountId)!;
  if (!player.joined) throw lostRace();
  const shown = (acceptedAnswer: boolean) => ({ ...seenBy(accountId, race, now), acceptedAnswer });
  if (answer.turn < player.turn) return shown(true);
  if (race.status !== "running" || now < new Date(race.startAt!) || now >= new Date(race.expiresAt))
    return shown(false);
  const { turn, cleared, wrong, misses, waitsUntil } = player;
  const before = { turn, cleared, wrong, misses, waitsUntil: waitsUntil === null ? null : new Date(waitsUntil) };
  const open = openWords(race.game, before, race.near ?? []);
  const { verdict, runner } = judged(race.game, before, open, answer, now);
  if (verdict === "early") throw new Refusal("别着急，看清楚再选");
  if (!runner) return shown(true);
  const isHome = runner.turn === race.words;
  const isStored = isHome
    ? await comeHome(db, accountId, race, before, runner, now)
    : await move(db, accountId, raceId, before, runner);
  if (!isStored) return answerRace(db, accountId, { raceId, ...answer }, now);
  if (isHome) return { ...(await raceState(db, accountId, raceId, now)), acceptedAnswer: true };
  Object.assign(player, { ...runner, waitsUntil: runner.waitsUntil.toISOString() });
  return shown(verdict === "right");
}

/** The first one has the pot at once; the others race on for their places. Nothing is stored when somebody else took hers just now. */
async function comeHome(db: Database, accountId: number, seen: OpenRace, from: Runner, to: Runner, now: Date) {
  const arrive = (turn: Queries) => move(turn, accountId, seen.id, from, to, now);
  try {
    if (seen.players.some(({ rank }) => rank)) return await arrive(db);
    return await db.transaction(async (turn) => {
      const moved = await arrive(turn);
      if (moved?.rank === 1) await win(turn, accountId, seen, to.wrong, now);
      return moved;
    });
  } catch (error) {
    if (((error as Error).cause as { constraint?: string } | undefined)?.constraint === onePlace) return undefined;
    throw error;
  }
}

/** In few steps: on a busy server she waits at each. */
async function win(turn: Queries, accountId: number, race: OpenRace, wrong: number, at: Date) {
  const { id, game, pot, words, startAt } = race;
  const deserved = bonusFor(words, wrong, at.getTime() - new Date(startAt!).getTime());
  const earned = await earnOnce(turn, accountId, [
    { amount: pot, reason: "race_win", reference: id, requestId: id, at },
    { amount: deserved, reason: "race_bonus", reference: id, requestId: studyDay(at), at },
  ]);
  const bonus = earned.includes("race_bonus") ? deserved : 0;
  const deeds = bonus ? (["win", "race_bonus"] as const) : (["win"] as const);
  const noted = deeds.map((kind) => ({ kind, item: game }));
  await noteDeeds(turn, accountId, noted, at);
  const winnerName = shownName(race.players.find((player) => player.id === accountId)!.name);
  await turn.update(races).set({ winnerId: accountId, winnerName, bonus }).where(eq(races.id, id));
}

/**
 * Ends what is over: a lobby that never began gives the stakes back, and a race ends with its time, whoever still had the
 * page open. `only` looks at a single one, or at a learner's own.
 */
export async function endOverdue(
  db: Pick<Database, "transaction" | "select">,
  now: Date,
  only: { id?: string; accountId?: number } = {},
) {
  const isOver = and(
    inArray(races.status, isOpen),
    lte(races.expiresAt, now),
    only.id ? eq(races.id, only.id) : undefined,
    only.accountId
      ? inArray(
          races.id,
          db.select({ id: racePlayers.raceId }).from(racePlayers).where(eq(racePlayers.accountId, only.accountId)),
        )
      : undefined,
  );
  for (const { id } of await db.select({ id: races.id }).from(races).where(isOver))
    await db.transaction(async (turn) => {
      const race = await holdRace(turn, id);
      if (race.expiresAt > now) return;
      if (race.status === "lobby") await giveBack(turn, race, now);
      if (race.status === "running") await turn.update(races).set({ status: "finished" }).where(eq(races.id, id));
    });
}
