import refusals from "virtual:pet-lines/refusals";
import { shallowRef } from "vue";
import { interaction } from "./check";
import { roomEvents } from "./events";
import type { Interaction } from "./interactions";
import { moment, picture, say, showFailure, showHint } from "./page";
import { useItem } from "./state";
import { playVoice } from "./voice";

/** "pending": the server is being asked. "acting": he does it. */
const doing = shallowRef<"pending" | "acting">();

/** Why nothing else can be begun now; empty when it can. */
export const interactionBusyReason = () =>
  doing.value === "pending" ? refusals.pending : doing.value === "acting" ? refusals.acting : "";

/** Pays for it, and then he does it; `begins` is called when it has come to that. */
export async function runInteraction(wished: Interaction, begins = () => {}) {
  const { id, action } = wished;
  const { reason, needsCoins, price = 0 } = interaction(wished, moment(interactionBusyReason()));
  if (needsCoins) return roomEvents.emit("zolu-coin-prompt", price);
  if (reason) return showHint(reason);
  doing.value = "pending";
  try {
    const { used, useReason } = await useItem(id, price);
    if (!used) {
      if (useReason === "INSUFFICIENT_COINS") roomEvents.emit("zolu-coin-prompt", price);
      else showHint(reasons[useReason ?? "ACTION_LOCKED"] ?? refusals.locked);
      return;
    }
    doing.value = "acting";
    begins();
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
