import { familiarities, stepOf } from "@velmo/rules";
import type { IconName } from "../../../ui/icons";

/** From the seed to the flower, in the order that a learner climbs. */
export const familiarityIcon = (code: number) => `familiar-${stepOf(code) + 1}` as IconName;

/** Everything that a word can be marked as: the steps up, and back to the beginning. */
export const familiaritySteps = [...familiarities, { code: 0, label: "初始状态" }] as const;
