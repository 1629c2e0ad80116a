import type { CareGains, PetCare } from "@velmo/protocol";
import { economy } from "./catalogue.ts";

export const meters = ["stamina", "mood", "satiety", "hydration"] as const;
export type Meters = Record<(typeof meters)[number], number>;

const dayMs = 86_400_000;

/** What his meters have come to since: they sink to a certain level and no further, but play may tire him below it. */
export function metersAt(now: Date, { caredAt, ...then }: Meters & { caredAt: Date }): Meters {
  const days = Math.max(0, now.getTime() - caredAt.getTime()) / dayMs;
  const { least, perDay } = economy.care;
  const after = (value: number, change: number) => Math.max(Math.min(value, least), value + change * days);
  return each((meter) => after(then[meter], perDay[meter]));
}

/** After something that does him good or tires him; with what he really gained by it. */
export function withGains(before: Meters, gives: Partial<Meters>) {
  const after = each((meter) => Math.min(100, Math.max(0, before[meter] + (gives[meter] ?? 0))));
  const gains: CareGains = {};
  for (const meter of meters) {
    const gained = Math.round(after[meter]) - Math.round(before[meter]);
    if (gained > 0) gains[meter] = gained;
  }
  return { after, gains };
}

export const shownCare = (values: Meters, revision: number): PetCare => ({
  ...each((meter) => Math.round(values[meter])),
  revision,
});

const each = (value: (meter: keyof Meters) => number) =>
  Object.fromEntries(meters.map((meter) => [meter, value(meter)])) as Meters;
