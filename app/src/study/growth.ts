import { stepOf } from "@velmo/rules";
import type { ComputedRef, InjectionKey } from "vue";

/** In flower: learned once, and come back six times. */
export const fullGrown = 7;
/** One leaf, two leaves, a bud, the flower: as the steps of knowing a word are drawn. */
const growthOfStep = [1, 2, 4, fullGrown];

type Learned = { studyType: number; known: number };

/** Her last answer was wrong. */
export const wasMissed = ({ studyFlag }: { studyFlag?: number }) => studyFlag === -1;

/**
 * How far a word's plant has come. What she says of a word counts more than how often she knew it, and no plant grows by a
 * mistake.
 */
export const growthOf = ({ studyType, known }: Learned) =>
  growthOfStep[stepOf(studyType)] ?? Math.min(known, fullGrown);

/** After a right answer. */
export const grownBy = (growth: number) => Math.min(growth + 1, fullGrown);

/** Of the word that is asked: whoever draws the question can let its plant stand there. */
export const shownGrowth: InjectionKey<ComputedRef<number | undefined>> = Symbol();
