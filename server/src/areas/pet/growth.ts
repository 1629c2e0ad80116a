import { petLevelAt } from "@velmo/content";
import type { PetGrowth } from "@velmo/protocol";
import { daysBetween } from "../study/days.ts";
import { economy } from "./catalogue.ts";

type Grown = { checkIns: number; carePoints: number };

/** The first two days of study hatch him and let him grow up; only from then on points count. */
const pointsOf = ({ checkIns, carePoints }: Grown) => Math.max(0, checkIns - 2) * economy.points.checkIn + carePoints;

export const levelOf = (grown: Grown) =>
  grown.checkIns < 2 ? grown.checkIns + 1 : petLevelAt(pointsOf(grown), economy);

/** Coins that a level brings. */
export const rewardOf = (level: number) => (economy.levels.find((step) => step.level === level) ?? economy.after).coins;

/** The points at which a level begins. */
export function pointsAt(level: number) {
  const last = economy.levels.at(-1)!;
  if (level > last.level) return last.points! + (level - last.level) * economy.after.points;
  return economy.levels.find((step) => step.level === level)?.points ?? 0;
}

const phaseOf = (level: number) => (level === 1 ? "EGG_CHECK_IN" : level === 2 ? "CARE_CHECK_IN" : "GROWN");

export function growthOf(
  pet: Grown & { level: number; bornOn: string; hasStudied: boolean },
  today: string,
  toMidnightMs: number,
): PetGrowth {
  const isGrown = pet.level >= 3;
  return {
    level: pet.level,
    points: isGrown ? pointsOf(pet) : 0,
    levelStart: isGrown ? pointsAt(pet.level) : 0,
    nextLevelAt: isGrown ? pointsAt(pet.level + 1) : 1,
    phase: phaseOf(pet.level),
    ageDays: Math.max(0, daysBetween(pet.bornOn, today)),
    checkedInToday: pet.hasStudied,
    ...(pet.level === 2 && { daysToTransform: pet.hasStudied ? 1 : 0 }),
    refreshAfterMs: toMidnightMs,
  };
}
