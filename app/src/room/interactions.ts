import { findItem } from "./state";
import type { DuckAction, FoodName } from "./view";

/** What one can do with him for a free go or for coins, in the order of the menus. */
export type Interaction = {
  /** The thing that is paid for. */
  id: string;
  action: DuckAction;
  /** The age from which he can do it. */
  minLevel?: number;
};
const food = (id: FoodName, name: "feed" | "drinkMilk" | "sipCola" = "feed"): Interaction => ({
  id,
  action: { name, food: id },
});
type Play = "wave" | "shake" | "dance" | "tickle" | "hop" | "lookOutside" | "playGame" | "sweepFloor" | "jumpRope";
const play = (id: Play, minLevel?: number): Interaction => ({ id, action: { name: id }, minLevel });

export const interactions: Record<"feed" | "play", readonly Interaction[]> = {
  feed: [
    food("cookie"),
    food("cola", "sipCola"),
    food("candy"),
    food("milk", "drinkMilk"),
    food("apple"),
    food("starBiscuit"),
    food("eggTart"),
    food("berryCake"),
    food("steamedBun"),
    food("dumplings"),
  ],
  play: [
    play("tickle", 3),
    play("wave"),
    play("shake"),
    play("lookOutside"),
    play("playGame", 2),
    play("sweepFloor", 2),
    play("jumpRope", 2),
    play("dance"),
    play("hop"),
  ],
};
export const findInteraction = (id: string) =>
  [...interactions.feed, ...interactions.play].find((interaction) => interaction.id === id);
export const labelOf = ({ id }: Interaction) => findItem(id)?.name ?? "";
