import type { ShopProduct } from "@velmo/protocol";
import { saysRefusal } from "@velmo/rules";
import type { RoomLayout } from "../../state";
import {
  findItem,
  FURNITURE_SLOTS,
  isAccessorySlot,
  isOwned,
  isWearSlot,
  roomState,
  type CatalogueItem,
} from "../../state";

export type Category = "outfit" | "hat" | "accessory" | "furniture" | "scenery" | "tool" | "box";
export type Goods = ShopProduct & { item: CatalogueItem };

export const isFurniture = (slot: string) => (FURNITURE_SLOTS as readonly string[]).includes(slot);
const belongs = (category: Category, slot: string) =>
  category === "accessory" ? isAccessorySlot(slot) : category === "furniture" ? isFurniture(slot) : category === slot;

/** What stands on the boards, in the server's order. Food and plays are paid when he has them. */
export function goodsOf(category: Category, kind = "all"): Goods[] {
  return (roomState.products ?? []).flatMap((product) => {
    const item = findItem(product.id);
    const isWanted = belongs(category, product.slot) && (kind === "all" || kind === product.slot);
    if (!isWanted || !item || item.slot !== product.slot || item.empty) return [];
    return [{ ...product, name: product.name ?? item.name, item }];
  });
}

/** `buys`: a tap costs coins. `isOn`: he has it on, or it stands in the room. */
export type GoodsButton = { text: string; isOff?: boolean; buys?: boolean; isOn?: boolean };

/** The first that holds. */
export function buttonOf({ slot, id, price, level, bundle, item }: Goods, layout: RoomLayout): GoodsButton {
  const { growth, account, guest, coins } = roomState;
  const hisLevel = growth?.level ?? 1;
  const isHers = isOwned(item);
  const neededLevel = isHers ? 3 : Math.max(3, level);
  if (hisLevel < neededLevel) return { text: `🔒 ${isHers ? 3 : level}级开放`, isOff: true };
  if (bundle && !isHers) {
    const main = roomState.products?.find((product) => product.id === bundle)?.name ?? findItem(bundle)?.name;
    return { text: `随${main ?? "套装"}获得`, isOff: true };
  }
  if (!isHers) {
    if (!account) return { text: guest ? "登录后购买" : "金币暂未同步", isOff: true, buys: true };
    return { text: (coins ?? 0) < price ? "余额不足" : "购买", buys: true };
  }
  const isOn = layout[slot as keyof RoomLayout] === id;
  if (slot === "tool" || isAccessorySlot(slot)) return { text: isOn ? "取消装备" : "装备", isOn };
  const [puts, stands] =
    slot === "scenery"
      ? ["换上窗景", "当前窗景"]
      : isWearSlot(slot)
        ? ["给Zolu穿上", "已穿上"]
        : ["摆进小屋", "已摆放"];
  return { text: isOn ? stands! : puts!, isOff: isOn, isOn };
}

/** The server may say so before this page knows. */
export const isShortOfCoins = (error: unknown) => saysRefusal((error as Error).message, "coinsMissing");
