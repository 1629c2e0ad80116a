import type { BlindBoxOffer, DrawReply } from "@velmo/protocol";
import { isUsedUp } from "@velmo/content";
import { blindBox, thingOf } from "./catalogue.ts";

type Prize = DrawReply["prize"];

/** What can still come out of the box. What she has for good never comes twice. */
function prizesFor(owned: string[]) {
  const isNew = (item: string) => !owned.includes(item);
  return {
    hidden: blindBox.hidden.prizes.filter(isNew),
    plain: blindBox.prizes.filter(({ item }) => isUsedUp(thingOf(item)!) || isNew(item)),
  };
}

/** The chances as the shop shows them: each box without a hidden prize makes the next one likelier. */
export function offerFor(owned: string[], plainBoxes: number): BlindBoxOffer {
  const { hidden, plain } = prizesFor(owned);
  const { first, more } = blindBox.hidden;
  const chance = plain.length ? Math.min(10_000, first + more * plainBoxes) : 10_000;
  return { price: blindBox.price, hiddenBasisPoints: hidden.length ? chance : 0, poolSize: plain.length };
}

/** `anyOf` gives a whole number from 0 to below its argument, each equally likely. */
export function drawn(owned: string[], plainBoxes: number, anyOf: (count: number) => number): Prize | undefined {
  const { hidden, plain } = prizesFor(owned);
  const isHidden = anyOf(10_000) < offerFor(owned, plainBoxes).hiddenBasisPoints;
  const from = isHidden ? hidden.map((item) => ({ item, count: 1 })) : plain;
  if (!from.length) return undefined;
  const { item, count = 1 } = from[anyOf(from.length)]!;
  const { name = "", slot } = thingOf(item)!;
  return { id: item, name, slot, hidden: isHidden, quantity: count };
}
