import refusals from "virtual:pet-lines/refusals";
import type { PetCare, ShopProduct } from "@velmo/protocol";
import type { Interaction } from "./interactions";
import { findProduct, interactionPrice, interactionStock, petLevel, roomState } from "./state";

export type Menu = "feed" | "play" | "wear" | "furnish";
/** The friend whose room she is in; empty while his details are on their way. */
export type VisitTarget = { code?: string; stage?: number; care?: Partial<PetCare> };
/** What may keep him from it, besides his age and her coins. */
export type Moment = { isResting: boolean; busy: string; visiting: VisitTarget | null };

export type InteractionCheck = {
  /** Free goes that are left. */
  stock: number;
  /** Nothing when it can't be had at all. */
  price?: number;
  /** Why it can't be now; empty when it can. */
  reason: string;
  offer?: ShopProduct;
  /** Only coins are missing. */
  needsCoins: boolean;
};

/** What tires him. */
const INTERACTION_STAMINA_COST: Partial<Record<string, number>> = { jumpRope: 10, sweepFloor: 7, dance: 7, hop: 7 };

/** Why a whole menu is closed; empty when it's open. */
export function menuLockHint(menu: Menu, { isResting, visiting }: Moment) {
  if (isResting) return refusals.resting;
  if (menu === "wear" && petLevel() < 3) return refusals.wearFromThree;
  if (menu === "wear" || menu === "furnish") return "";
  if (visiting) {
    if (!visiting.code) return refusals.friendLoading;
    return (visiting.stage ?? 3) < 2 ? refusals.friendStillEgg : "";
  }
  if (menu === "feed" && petLevel() < 2) return refusals.feedAfterHatching;
  const phase = roomState.growth?.phase;
  return phase === "EGG_WAIT" ? refusals.eggWaits : phase === "CARE_WAIT" ? refusals.growsTomorrow : "";
}

/** Whether it may be done now, what it costs, and why not. */
export function interaction({ id, action, minLevel = 1 }: Interaction, moment: Moment): InteractionCheck {
  const { visiting, busy } = moment;
  const stage = visiting ? (visiting.stage ?? 3) : petLevel();
  const offer = findProduct(id);
  const stock = visiting ? 0 : interactionStock(id);
  const isOffered = offer && !offer.bundle && Number.isSafeInteger(offer.price) && offer.price > 0;
  const price = visiting ? (isOffered ? offer.price : undefined) : interactionPrice(id);
  const paidFrom = visiting && offer?.starter && id !== "tickle" ? 2 : Math.max(3, offer?.level ?? 3);
  const stamina = (visiting ? visiting.care : roomState.care)?.stamina ?? 100;

  const why = () => {
    const locked = menuLockHint("food" in action ? "feed" : "play", moment) || busy;
    if (locked) return locked;
    if (stage < minLevel) return stage < 2 ? refusals.playAfterHatching : refusals.laterGame;
    if (!roomState.account) return roomState.guest ? refusals.guest : refusals.coinsLoading;
    if (price === undefined) return refusals.unavailable;
    if (!stock && stage < paidFrom) return refusals.laterCoins;
    return stage >= 3 && stamina < (INTERACTION_STAMINA_COST[id] ?? 0) ? refusals.lowStamina : "";
  };
  const reason = why();
  const needsCoins = !reason && roomState.coins !== null && price! > roomState.coins;
  return { stock, price, offer, needsCoins, reason: needsCoins ? refusals.coins : reason };
}

/** Free goes of a new learner that are left; nothing once he is grown up and they are used. */
export function starterRemaining(menu: "feed" | "play") {
  const left = roomState.starter?.[menu === "feed" ? "food" : "play"];
  return left === 0 && petLevel() >= 3 ? undefined : left;
}
