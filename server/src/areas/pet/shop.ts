import type { Body, DrawReply } from "@velmo/protocol";
import { refusal } from "@velmo/rules";
import { isUsedUp } from "@velmo/content";
import { eq } from "drizzle-orm";
import { randomInt } from "node:crypto";
import type { Queries } from "../../database/migrate.ts";
import { Refusal } from "../../http/refusal.ts";
import { holdLearner } from "../accounts/accounts.ts";
import { spend } from "../coins/coins.ts";
import { drawn } from "./blindBox.ts";
import { blindBox, productOf, thingOf } from "./catalogue.ts";
import { noteDeed } from "./deeds.ts";
import { addStock, addThing, boxFor, petOf } from "./pet.ts";
import { pets } from "./tables.ts";

type Wish<Path extends "/kq/seed/zolu/purchase" | "/kq/seed/zolu/draw"> = Omit<Body<Path>, "account">;

/** Buys a thing, for good. What she has already costs nothing again. */
export async function buyThing(turn: Queries, accountId: number, wish: Wish<"/kq/seed/zolu/purchase">, now: Date) {
  await holdLearner(turn, accountId);
  const { item, expectedPrice, requestId } = wish;
  const pet = await petOf(turn, accountId, now);
  if (pet.owned.includes(item)) return;
  const product = productOf(item);
  if (!product || product.bundle || product.consumable) throw new Refusal("这件东西现在买不到");
  if (pet.level < Math.max(3, product.level))
    throw new Refusal(`Zolu达到${Math.max(3, product.level)}级后才能买这件东西`);
  if (product.price !== expectedPrice) throw new Refusal("价格有更新，请看过再买");
  await spend(turn, accountId, product.price, { reason: "purchase", reference: item, requestId, at: now });
  await addThing(turn, accountId, item, now);
  await noteDeed(turn, accountId, { kind: "purchase", item }, now);
}

/**
 * Opens a blind box by the chances that she was shown. What is refused for good is worded as the page knows it;
 * after any other failure it asks again for the same box.
 */
export async function drawThing(
  turn: Queries,
  accountId: number,
  wish: Wish<"/kq/seed/zolu/draw">,
  now: Date,
  anyOf: (count: number) => number = randomInt,
): Promise<DrawReply["prize"]> {
  await holdLearner(turn, accountId);
  const pet = await petOf(turn, accountId, now);
  const offer = boxFor(pet);
  if (pet.level < blindBox.level) throw new Refusal(refusal("boxLevel", blindBox.level));
  if (!offer.leftToday)
    throw new Refusal(refusal("boxesOpened", blindBox.perDay));
  if (
    offer.price !== wish.expectedPrice ||
    offer.hiddenBasisPoints !== wish.expectedHiddenOdds ||
    offer.poolSize !== wish.expectedPoolSize
  )
    throw new Refusal(refusal("boxChanged"));
  const prize = drawn(pet.owned, pet.plainBoxes, anyOf);
  if (!prize) throw new Refusal(refusal("boxEmpty"));
  const entry = { reason: "blind_box", reference: prize.id, requestId: wish.requestId, at: now } as const;
  await spend(turn, accountId, offer.price, entry);
  if (isUsedUp(thingOf(prize.id)!)) await addStock(turn, accountId, prize.id, prize.quantity);
  else await addThing(turn, accountId, prize.id, now);
  await turn
    .update(pets)
    .set({ plainBoxes: prize.hidden ? 0 : pet.plainBoxes + 1 })
    .where(eq(pets.accountId, accountId));
  await noteDeed(turn, accountId, { kind: "blind_box", item: "" }, now);
  return prize;
}
