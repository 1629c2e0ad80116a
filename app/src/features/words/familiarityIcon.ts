import { stepOf } from "@velmo/rules";
import type { IconName } from "../../ui/icons";

/** From bare earth to the flower, in the order that a learner climbs. */
export const familiarityIcon = (code: number) => `familiar-${stepOf(code) + 1}` as IconName;
