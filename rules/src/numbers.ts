export const clampNumber = (x: number, min: number, max: number) => Math.min(max, Math.max(min, x));

/** The value as a number when it is one above 0. */
export function toPositiveNumber(value: unknown, fallback: number): number {
  const number = Number(value);
  return Number.isFinite(number) && number > 0 ? number : fallback;
}

/** Nothing for what isn't a number; an explicitly empty value reads as 0. */
export function toFiniteNumber(value: unknown): number | undefined {
  const number = Number(value);
  return Number.isFinite(number) ? number : undefined;
}
