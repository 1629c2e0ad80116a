import refusals from "virtual:pet-lines/refusals";
import { shallowRef } from "vue";
import { roomEvents } from "./events";
import type { Interaction } from "./interactions";
import { picture, say, showFailure, showHint } from "./page";
import { interactionPrice, useItem } from "./state";
import { playVoice } from "./voice";

/** "pending": the server is being asked. "acting": he does it. */
const doing = shallowRef<"pending" | "acting">();

/** Why nothing else can be begun now; empty when it can. */
export const interactionBusyReason = () =>
  doing.value === "pending" ? refusals.pending : doing.value === "acting" ? refusals.acting : "";

/** Pays for it, and then he does it. Whoever offers it has checked whether it may be. */
export async function runInteraction({ id, action }: Interaction) {
  if (doing.value) return showHint(interactionBusyReason());
  const price = interactionPrice(id);
  if (price === undefined) return showHint(refusals.unavailable);
  doing.value = "pending";
  try {
    const { used, useReason } = await useItem(id, price);
    if (!used) {
      if (useReason === "INSUFFICIENT_COINS") roomEvents.emit("zolu-coin-prompt", price);
      else showHint(reasons[useReason ?? "ACTION_LOCKED"] ?? refusals.locked);
      return;
    }
    doing.value = "acting";
    playVoice("food" in action ? action.food : id);
    await picture.value?.perform(action);
    say("Zolu在等你");
  } catch (error) {
    showFailure(error);
  } finally {
    doing.value = undefined;
  }
}

const reasons: Partial<Record<string, string>> = {
  PRICE_CHANGED: refusals.priceChanged,
  OUT_OF_STOCK: refusals.priceChanged,
  ITEM_UNAVAILABLE: refusals.unavailable,
  LOW_STAMINA: refusals.lowStamina,
  EGG_WAIT: refusals.eggWaits,
};
