import type { Body, CareGains } from "@velmo/protocol";
import { and, eq } from "drizzle-orm";
import { studyDay } from "../../clock.ts";
import type { Queries } from "../../database/migrate.ts";
import { holdLearner } from "../accounts/accounts.ts";
import { economy, isEverybodys, thingOf } from "./catalogue.ts";
import { noteDeed, type Deed } from "./deeds.ts";
import { careFor, growByCare, petOf, type Pet } from "./pet.ts";
import { petDeeds } from "./tables.ts";

type Event = Pick<Body<"/kq/seed/zolu/activity">, "kind" | "item" | "occurredMs">;
export type Earned = { careGains?: CareGains; outfitMood?: number };

const known: Partial<Record<Event["kind"], string[]>> = {
  visit: ["room", "shop"],
  touch: ["shellRock", "shellKnock", "nuzzle", "tilt", "waddle", "blush", "eyeRoll", "smile", "ignore"],
  milestone: ["walk", "sleep", "wake", "companion", "chat", "garden", "plant", "slide", "friendVisit"],
};
const newOutfitMood = 5;
const touchMood = 1;

const dayMs = 86_400_000;

/** An event may have waited for a network; a phone whose clock is wrong is not believed. */
export function whenDone(occurredMs: number, now: Date) {
  const age = now.getTime() - occurredMs;
  return age > 0 && age < 100 * dayMs ? new Date(occurredMs) : now;
}

const mayWear = (pet: Pet, item: string) => {
  const thing = thingOf(item);
  return thing !== undefined && !thing.empty && (isEverybodys(thing) || pet.owned.includes(item));
};

/** Writes down what she did with him. What means nothing is taken all the same, or the page would send it for ever. */
export async function noteActivity(turn: Queries, accountId: number, event: Event, now: Date): Promise<Earned> {
  await holdLearner(turn, accountId);
  const pet = await petOf(turn, accountId, now);
  const { kind, item } = event;
  if (!(known[kind]?.includes(item) ?? mayWear(pet, item))) return {};
  const deed: Deed = { kind, item };
  const at = whenDone(event.occurredMs, now);
  const earned = studyDay(at) === studyDay(now) ? await earnedBy(turn, pet, deed, now) : {};
  await noteDeed(turn, accountId, deed, at);
  return earned;
}

/** Small joys, of which a day has only so many. */
async function earnedBy(turn: Queries, pet: Pet, { kind, item }: Deed, now: Date): Promise<Earned> {
  if (kind === "touch" && pet.caredToday < economy.points.care) {
    await growByCare(turn, pet, now);
    return { careGains: await careFor(turn, pet, { mood: touchMood }, now) };
  }
  // The first wearing of what she has saved for.
  if (kind === "outfit" && pet.owned.includes(item) && !(await hasDone(turn, pet, { kind, item }))) {
    const { mood } = await careFor(turn, pet, { mood: newOutfitMood }, now);
    return mood ? { outfitMood: mood } : {};
  }
  if (kind === "milestone" && item === "sleep" && !(await hasDone(turn, pet, { kind, item }, studyDay(now))))
    return { careGains: await careFor(turn, pet, economy.care.night, now) };
  return {};
}

async function hasDone(turn: Queries, { accountId }: Pet, { kind, item }: Deed, day?: string) {
  const [row] = await turn
    .select({ day: petDeeds.day })
    .from(petDeeds)
    .where(
      and(
        eq(petDeeds.accountId, accountId),
        eq(petDeeds.kind, kind),
        eq(petDeeds.item, item),
        day ? eq(petDeeds.day, day) : undefined,
      ),
    )
    .limit(1);
  return row !== undefined;
}
