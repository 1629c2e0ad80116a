import { stepOf } from "@velmo/rules";
import type { ComputedRef, InjectionKey } from "vue";

/** In flower: learned once, and come back six times. */
export const fullGrown = 7;
/** One leaf, two leaves, a bud, the flower: as the steps of knowing a word are drawn. */
const growthOfStep = [1, 2, 4, fullGrown];

/** How far a word's plant has come. What she says of a word counts more than how often she has learned it. */
export const growthOf = ({ studyType, repetition }: { studyType: number; repetition: number }) =>
  growthOfStep[stepOf(studyType)] ?? Math.min(repetition, fullGrown);

/** After a right answer. */
export const grownBy = (growth: number) => Math.min(growth + 1, fullGrown);

/** Of the word that is asked: whoever draws the question can let its plant stand there. */
export const shownGrowth: InjectionKey<ComputedRef<number | undefined>> = Symbol();
