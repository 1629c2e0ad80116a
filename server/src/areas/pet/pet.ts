import type { BlindBoxOffer, PetCare, PetGrowth, RoomState } from "@velmo/protocol";
import { and, eq, gt, min, sql } from "drizzle-orm";
import { studyDay } from "../../clock.ts";
import type { Queries } from "../../database/migrate.ts";
import { prepared } from "../../database/prepared.ts";
import { holdLearner } from "../accounts/accounts.ts";
import { coinsIn, earn } from "../coins/coins.ts";
import { studyDays } from "../study/tables.ts";
import { offerFor } from "./blindBox.ts";
import { metersAt, shownCare, withGains, type Meters } from "./care.ts";
import { blindBox, economy, products, setOf } from "./catalogue.ts";
import { noteDeed } from "./deeds.ts";
import { growthOf, levelOf, rewardOf } from "./growth.ts";
import { pets, petStock, petThings } from "./tables.ts";

type Stored = typeof pets.$inferSelect;

/** What a day's first word brings, beside one coin for each word. */
export const checkInCoins = economy.checkIn.coins;

/** A learner's duck as he is now, with what belongs to him. */
export type Pet = Omit<Stored, keyof Meters | "caredAt"> & {
  userNo: string;
  coins: number;
  todayCoins: number;
  /** Days of study since he came. */
  studied: number;
  boxesToday: number;
  /** How often he was fed, played with or touched today. */
  caredToday: number;
  owned: string[];
  stock: Record<string, number>;
  meters: Meters;
};

/** All of it in one question, as the room is asked for after every tap. */
async function readPet(db: Queries, accountId: number, now: Date): Promise<Pet | undefined> {
  const today = studyDay(now);
  const [row] = await prepared<Omit<Pet, "meters"> & Meters & { caredAt: string }>(
    db,
    sql`
    select account_id "accountId", room_name "roomName", born_on "bornOn", level, check_ins "checkIns", care_points "carePoints",
      level_reward "levelReward", free_food "freeFood", free_play "freePlay", stamina, mood, satiety, hydration, cared_at "caredAt",
      care_revision "careRevision", plain_boxes "plainBoxes",
      (select user_no from accounts a where a.id = account_id) "userNo",
      ${coinsIn(sql`pets.account_id`)} coins,
      coalesce((select d.coins from study_days d where d.account_id = pets.account_id and d.day = ${today}), 0) "todayCoins",
      (select count(*)::int from study_days d where d.account_id = pets.account_id and d.day >= born_on and d.coins > 0) studied,
      coalesce((select sum(count)::int from pet_deeds d where d.account_id = pets.account_id and d.day = ${today} and kind in ('feed', 'play', 'touch')), 0) "caredToday",
      coalesce((select sum(count)::int from pet_deeds d where d.account_id = pets.account_id and d.day = ${today} and kind = 'blind_box'), 0) "boxesToday",
      array(select item from pet_things t where t.account_id = pets.account_id order by at, item) owned,
      coalesce((select json_object_agg(item, count) from pet_stock s where s.account_id = pets.account_id and count > 0), '{}') stock
    from pets where account_id = ${accountId}`,
  );
  if (!row) return undefined;
  const { stamina, mood, satiety, hydration, caredAt, ...pet } = row;
  return { ...pet, meters: metersAt(now, { stamina, mood, satiety, hydration, caredAt: new Date(caredAt) }) };
}

const isUpToDate = (pet: Pet | undefined): pet is Pet => pet !== undefined && pet.studied <= pet.checkIns;

/**
 * Her duck, grown by what she has studied since. Inside a transaction; whoever changes something holds the learner
 * first (`holdLearner`).
 */
export async function petOf(turn: Queries, accountId: number, now: Date): Promise<Pet> {
  const before = await readPet(turn, accountId, now);
  if (isUpToDate(before)) return before;
  await holdLearner(turn, accountId);
  if (!before)
    await turn
      .insert(pets)
      .values(await bornWithHer(turn, accountId, now))
      .onConflictDoNothing();
  await grow(turn, (await readPet(turn, accountId, now))!, now);
  return (await readPet(turn, accountId, now))!;
}

/** He came on her first day of study, whenever she looks for him: what she has learned before has let him grow, too. */
async function bornWithHer(turn: Queries, accountId: number, now: Date) {
  const [first] = await turn
    .select({ day: min(studyDays.day) })
    .from(studyDays)
    .where(and(eq(studyDays.accountId, accountId), gt(studyDays.coins, 0)));
  const pet = newPet(accountId, now);
  return { ...pet, bornOn: first?.day ?? pet.bornOn };
}

export const newPet = (accountId: number, now: Date) => ({
  accountId,
  bornOn: studyDay(now),
  freeFood: economy.start.food,
  freePlay: economy.start.play,
  ...economy.care.first,
  caredAt: now,
});

/** Each day of study that he hasn't heard of brings coins, a cookie and points; and those bring levels. */
async function grow(turn: Queries, pet: Pet, now: Date) {
  const { accountId } = pet;
  const { coins, stock } = economy.checkIn;
  for (let day = pet.checkIns + 1; day <= pet.studied; day++)
    await earn(turn, accountId, coins, { reason: "check_in", requestId: String(day), at: now });
  if (pet.studied > pet.checkIns) {
    await addStock(turn, accountId, stock, pet.studied - pet.checkIns);
    await noteDeed(turn, accountId, { kind: "study", item: "" }, now);
  }
  await reachLevel(turn, { ...pet, checkIns: Math.max(pet.checkIns, pet.studied) }, now);
}

/** Writes down how far he has come, and gives what new levels bring. */
export async function reachLevel(turn: Queries, pet: Pet, now: Date) {
  const { accountId, checkIns, carePoints } = pet;
  const level = Math.max(pet.level, levelOf(pet));
  let reward = 0;
  for (let reached = pet.level + 1; reached <= level; reached++) {
    const coins = rewardOf(reached);
    reward += coins;
    await earn(turn, accountId, coins, { reason: "level", requestId: String(reached), at: now });
    await noteDeed(turn, accountId, { kind: "level", item: String(reached) }, now);
  }
  const isHatched = pet.level === 1 && level > 1;
  await turn
    .update(pets)
    .set({
      checkIns,
      carePoints,
      level,
      levelReward: sql`level_reward + ${reward}::int`,
      // An egg is neither hungry nor tired.
      ...(isHatched && { ...economy.care.first, caredAt: now, careRevision: pet.careRevision + 1 }),
    })
    .where(eq(pets.accountId, accountId));
}

/** What does him good or tires him, inside a transaction that holds its owner. Answers with what he gained. */
export async function careFor(turn: Queries, pet: Pet, gives: Partial<Meters>, now: Date) {
  const { after, gains } = withGains(pet.meters, gives);
  await turn
    .update(pets)
    .set({ ...after, caredAt: now, careRevision: pet.careRevision + 1 })
    .where(eq(pets.accountId, pet.accountId));
  return gains;
}

/** Being cared for lets a grown duck grow a little, a few times a day. Call it before the deed is written down. */
export async function growByCare(turn: Queries, pet: Pet, now: Date) {
  if (pet.level < 3 || pet.caredToday >= economy.points.care) return;
  await reachLevel(turn, { ...pet, carePoints: pet.carePoints + 1 }, now);
}

export const addStock = (turn: Queries, accountId: number, item: string, count: number) =>
  turn
    .insert(petStock)
    .values({ accountId, item, count })
    .onConflictDoUpdate({
      target: [petStock.accountId, petStock.item],
      set: { count: sql`${petStock.count} + ${count}::int` },
    });

/** Hers for good, with what belongs to the same set. */
export const addThing = (turn: Queries, accountId: number, item: string, at: Date) =>
  turn
    .insert(petThings)
    .values([item, ...setOf(item)].map((one) => ({ accountId, item: one, at })))
    .onConflictDoNothing();

/** The whole record, as the room's page keeps it. Inside a transaction. */
export async function roomState(turn: Queries, accountId: number, now: Date): Promise<RoomState> {
  const pet = await petOf(turn, accountId, now);
  const state = stateOf(pet, now);
  if (!pet.levelReward) return state;
  // It is told once. Of two phones that ask at the same moment one hears it.
  const told = await turn
    .update(pets)
    .set({ levelReward: 0 })
    .where(sql`account_id = ${accountId} and level_reward = ${pet.levelReward}`)
    .returning({ accountId: pets.accountId });
  return told.length ? { ...state, levelReward: pet.levelReward } : state;
}

/** The same without a transaction, where nothing has happened since; else nothing. */
export async function unchangedRoom(db: Queries, accountId: number, now: Date) {
  const pet = await readPet(db, accountId, now);
  return isUpToDate(pet) && !pet.levelReward ? stateOf(pet, now) : undefined;
}

const dayMs = 86_400_000;
const shanghaiMs = 8 * 3_600_000;
const toMidnight = (now: Date) => dayMs - ((now.getTime() + shanghaiMs) % dayMs);

export const careOf = (pet: Pet): PetCare => shownCare(pet.meters, pet.careRevision);
export const growthNow = (pet: Pet, now: Date): PetGrowth =>
  growthOf({ ...pet, hasStudied: pet.todayCoins > 0 }, studyDay(now), toMidnight(now));
export const boxFor = ({ owned, plainBoxes, boxesToday }: Pet): BlindBoxOffer => ({
  ...offerFor(owned, plainBoxes),
  leftToday: Math.max(0, blindBox.perDay - boxesToday),
});

const stateOf = (pet: Pet, now: Date): RoomState => ({
  account: pet.userNo,
  coins: pet.coins,
  owned: pet.owned,
  prices: {},
  roomName: pet.roomName,
  growth: growthNow(pet, now),
  care: careOf(pet),
  starter: { food: pet.freeFood, play: pet.freePlay },
  inventory: pet.stock,
  products,
  blindBox: boxFor(pet),
  todayStudyCoins: pet.todayCoins,
  checkInReward: { amount: economy.checkIn.coins, received: pet.todayCoins > 0, day: studyDay(now) },
});
