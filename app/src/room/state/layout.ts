import type { SocialLayout } from "@velmo/protocol";
import { learnerKey } from "../../core/kept";
import { Hitch } from "../../platform/hitch";
import { readStored, writeStored } from "../../platform/storage";
import { roomEvents } from "../events";
import type { RoomLayout as Slots, RoomSlot, WearSlot } from "../view";
import {
  DECOR_SLOT_NAMES,
  EMPTY_SLOT_ITEMS,
  findItem,
  FURNITURE_SLOTS,
  isOnlineItemId,
  isOwned,
  itemCatalogue,
  WEAR_SLOTS,
  type CatalogueItem,
} from "./catalogue";
import { accountKey, petLevel, roomState } from "./roomState";

/** Which thing fills each place, all of them named. */
export type RoomLayout = Required<Slots>;
type Slot = keyof RoomLayout;

const roomSlots: readonly RoomSlot[] = [...FURNITURE_SLOTS, "scenery"];
const ownSlots: readonly (WearSlot | "tool")[] = [...WEAR_SLOTS, "tool"];
const firstFurniture = {
  rug: "rose",
  seat: "original",
  scenery: "rollingHills",
  bed: "baseBed",
  ambience: "quietRoom",
  wall: "baseWallpaper",
  floor: "baseFloor",
  ...(Object.fromEntries(DECOR_SLOT_NAMES.map((slot) => [slot, `${slot}_default`])) as Record<
    (typeof DECOR_SLOT_NAMES)[number],
    string
  >),
} satisfies Record<RoomSlot, string>;
/** The hats that belong to an outfit. */
const hatOf: Record<string, string> = { Raincoat: "rainHat", Detective: "detectHat", BerryRaincoat: "berryHat" };

function firstIn(slot: Slot, outfit: string) {
  if (slot === "outfit") return "Sailor";
  if (slot === "hat" && hatOf[outfit]) return hatOf[outfit];
  return firstFurniture[slot as RoomSlot] ?? EMPTY_SLOT_ITEMS[slot]!;
}

const fits = (id: unknown, slot: Slot) => typeof id === "string" && findItem(id)?.slot === slot;
const isHers = (id: string) => isOwned(findItem(id)!);
/** Hers, though what it looks like hasn't come yet. */
const isComing = (id: unknown): id is string => isOnlineItemId(id) && !findItem(id);

type Stored = Record<string, unknown>;
export function readStoredLayout(): Stored | null {
  const stored = readStored<Stored>(accountKey());
  return stored && typeof stored === "object" ? stored : null;
}

/** What is stored, as far as it is hers and still known; in every other place what the room has anyway. */
export function resolveLayout(stored = readStoredLayout()): RoomLayout {
  const layout = {} as RoomLayout;
  for (const slot of ["outfit", ...roomSlots, ...ownSlots] as const) {
    const id = stored?.[slot];
    layout[slot] = fits(id, slot) && isHers(id as string) ? (id as string) : firstIn(slot, layout.outfit);
  }
  return layout;
}

const lastLayoutKey = learnerKey("velmo.zoluPet.lastLayout");
/**
 * Her own room and what he wears. A friend's room never changes it. Until the server says what is hers, it is as her phone
 * saw it last.
 */
export let roomLayout: RoomLayout = { ...resolveLayout(), ...readStored<RoomLayout>(lastLayoutKey) };
/** The furniture of the room that she looks at when it isn't hers. */
export let visitLayout: Record<RoomSlot, string> | null = null;
/** A full or forbidden store: what was adopted holds until the page closes. */
let unstored: { key: string; layout: Stored } | undefined;

export function refreshLayout() {
  if (roomState.account ?? roomState.guest) {
    roomLayout = resolveLayout(unstored?.key === accountKey() ? unstored.layout : readStoredLayout());
    writeStored(lastLayoutKey, roomLayout);
  }
  roomEvents.emit("zolu-layout");
}
roomEvents.on("zolu-wallet", refreshLayout);
roomEvents.on("zolu-content", refreshLayout);

/**
 * Puts a thing where it belongs, or takes off what he has on. Answers with what fills the place now, and whether that is
 * something else than before.
 */
export function placeItem(item: CatalogueItem) {
  const slot = item.slot as Slot;
  if (ownSlots.includes(slot as WearSlot) && petLevel() < 3) throw new Hitch("Zolu达到3级后才能换装");
  if (!isOwned(item)) throw new Hitch("尚未拥有此物品");
  const before = readStoredLayout();
  const layout: Stored = resolveLayout(before);
  const old = layout[slot];
  const id = EMPTY_SLOT_ITEMS[slot] && old === item.id ? EMPTY_SLOT_ITEMS[slot] : item.id;
  for (const [place, kept] of Object.entries(before ?? {})) if (isComing(kept)) layout[place] = kept;
  layout[slot] = id;
  if (!writeStored(accountKey(), layout)) throw new Hitch("手机存储空间不足，没能换上");
  unstored = undefined;
  refreshLayout();
  return { id, isNew: id !== old };
}

const hasStoredLayout = (stored = readStoredLayout()) =>
  [...roomSlots, ...ownSlots].some((slot) => fits(stored?.[slot], slot) || isOnlineItemId(stored?.[slot]));
/** Accounts whose room the server has given back to this phone. */
const restored = new Set<string>();
/** Accounts of which the server has said how their room looks, or that it doesn't know either. */
const told = new Set<string>();
export const isLayoutKnown = () => told.has(accountKey()) || hasStoredLayout();

/** On a new phone: takes over the room that the server has kept. Answers whether there was anything to take. */
export function restoreOwnLayout(home: Partial<SocialLayout> | undefined) {
  const key = accountKey();
  const isNews = !told.has(key);
  told.add(key);
  const isTaken = takeOver(home, key);
  if (!isTaken && isNews) roomEvents.emit("zolu-layout");
  return isTaken;
}
function takeOver(home: Partial<SocialLayout> | undefined, key: string) {
  // Before the things are known, nobody can tell whether there is one here.
  if (!home || !itemCatalogue.length || hasStoredLayout()) return false;
  const found: Stored = {};
  for (const slot of [...roomSlots, ...ownSlots]) {
    const worn = (home.pet as Stored | undefined)?.[slot];
    const id = worn ?? (home as Stored)[slot];
    if (isComing(id) ? roomState.owned.includes(id) : fits(id, slot) && isHers(id as string)) found[slot] = id;
  }
  if (!Object.keys(found).length) return false;
  // Marked only now: what she didn't set must never be sent as hers.
  if (!writeStored(key, found)) unstored = { key, layout: found };
  restored.add(key);
  refreshLayout();
  return true;
}

/** Her room as friends may see it; nothing while this phone doesn't know it. */
export function ownSocialLayout(): SocialLayout | undefined {
  const stored = readStoredLayout();
  if (!hasStoredLayout(stored) && !restored.has(accountKey())) return undefined;
  const idIn = (slot: Slot) => {
    const id = stored?.[slot];
    return isComing(id) && roomState.owned.includes(id) ? id : roomLayout[slot];
  };
  const all = <Name extends Slot>(slots: readonly Name[]) =>
    Object.fromEntries(slots.map((slot) => [slot, idIn(slot)])) as Record<Name, string>;
  return { ...all(roomSlots), pet: { ...all(WEAR_SLOTS), stage: Math.min(3, petLevel()) as 1 | 2 | 3 } };
}

/** Shows a friend's furniture, whoever owns it; null is home. */
export function applyVisitLayout(layout: Partial<SocialLayout> | null) {
  const next =
    layout &&
    (Object.fromEntries(
      roomSlots.map((slot) => [slot, fits(layout[slot], slot) ? layout[slot] : firstFurniture[slot]]),
    ) as Record<RoomSlot, string>);
  if (JSON.stringify(next) === JSON.stringify(visitLayout)) return;
  visitLayout = next;
  roomEvents.emit("zolu-layout");
}
