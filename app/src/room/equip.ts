import { isFlat, isResting, picture, RESTING_HINT, sayForNow, showHint, visitTarget } from "./page";
import { EMPTY_SLOT_ITEMS, isEquipSlot, isWearSlot, logActivity, placeItem, type CatalogueItem } from "./state";
import type { RoomSlot } from "./view";
import { playVoice } from "./voice";

/** He puts it on, or it comes into the room; what he has on already comes off. Throws why it can't be. */
export function equipItem(item: CatalogueItem) {
  if (isResting()) throw new Error(RESTING_HINT);
  const { id, isNew } = placeItem(item);
  playVoice(isEquipSlot(item.slot) ? "outfit" : item.slot === "scenery" ? "scenery" : "furniture");
  const done = !EMPTY_SLOT_ITEMS[item.slot] ? "换上了" : id === item.id ? "已装备" : "已取消装备";
  sayForNow(`${done}${item.name}`);
  if (isNew && !isEquipSlot(item.slot) && !visitTarget.value) picture.value?.glance(item.slot as RoomSlot);
  if (isNew && isFlat.value) showHint("换好啦！3D 视图暂时不可用，回来后就能看到");
  if (isNew && item.slot !== "tool") logActivity(isWearSlot(item.slot) ? "outfit" : "furniture", id, givesWayMs);
}
/** She sees it before the server hears of it. */
const givesWayMs = 300;
