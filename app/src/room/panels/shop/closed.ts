import { readStored } from "../../../platform/storage";
import { bedtimeDue, type BedtimeRecord } from "../../bedtime";
import { isResting } from "../../page";
import { accountKey, petLevel } from "../../state";

/** Nobody goes shopping without him. He may have gone to bed already when the page opens. */
export const isShopClosed = () =>
  isResting() ||
  (petLevel() >= 2 &&
    bedtimeDue(readStored<BedtimeRecord>(`${accountKey()}.bedtime`) ?? {}, new Date(), false) === "asleep");
