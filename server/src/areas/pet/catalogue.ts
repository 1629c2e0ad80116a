import {
  isUsedUp,
  onlineThings,
  petProducts,
  readBlindBox,
  readOnlineThings,
  readPetEconomy,
  readPetThings,
  type PetMeters,
  type PetThing,
} from "@velmo/content";
import type { ShopProduct } from "@velmo/protocol";

export const economy = readPetEconomy();
export const blindBox = readBlindBox();
const built = readPetThings();
const things = [...built, ...onlineThings(readOnlineThings(), built)];
export const products: ShopProduct[] = petProducts(things);

const thingsById = new Map(things.map((thing) => [thing.id, thing]));
const productsById = new Map(products.map((product) => [product.id, product]));
export const thingOf = (id: string) => thingsById.get(id);
export const productOf = (id: string) => productsById.get(id);

/** What a thing brings along: the hat of a raincoat. */
export const setOf = (id: string) => things.filter((thing) => thing.with === id).map((thing) => thing.id);

/** Whether everybody has it from the first day on. */
export const isEverybodys = ({ empty, from }: PetThing) => empty === true || from === "start";

/** The form that he must have reached for a go, also for a free one. */
const leastLevels: Record<string, number> = { tickle: 3, playGame: 2, sweepFloor: 2, jumpRope: 2, fishPond: 3 };

/** One go at something: a bite, a game, a turn in the yard. */
export type Go = {
  id: string;
  kind: "food" | "play" | "yard";
  /** Without one it can't be paid for. */
  price?: number;
  /** Whether a new learner's free goes pay for it. */
  isFree: boolean;
  leastLevel: number;
  /** From which on coins may pay for it. */
  coinLevel: number;
  gives: PetMeters;
};

export function goOf(id: string): Go | undefined {
  const fee = economy.yard[id];
  if (fee !== undefined)
    return {
      id,
      kind: "yard",
      price: fee,
      isFree: false,
      leastLevel: leastLevels[id] ?? 2,
      coinLevel: 2,
      gives: yardGives[id] ?? {},
    };
  const thing = thingOf(id);
  if (!thing || !isUsedUp(thing)) return undefined;
  const product = productOf(id);
  const kind = thing.slot as "food" | "play";
  return {
    id,
    kind,
    price: product?.bundle ? undefined : product?.price,
    isFree: product?.starter ?? false,
    leastLevel: leastLevels[id] ?? (kind === "food" ? 2 : 1),
    coinLevel: Math.max(3, product?.level ?? 3),
    gives: thing.gives ?? {},
  };
}
const yardGives: Record<string, PetMeters> = { fishPond: { mood: 10, stamina: -7 }, slide: { mood: 8 } };
