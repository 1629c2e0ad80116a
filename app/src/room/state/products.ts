import { noteMistake } from "../../core/mistakes";
import { Hitch } from "../../platform/hitch";
import { roomEvents } from "../events";
import { requestHost } from "../host";
import { amendRoom, roomState } from "./roomState";

/** While there are no products yet: whether they may still come. */
export let catalogState: "loading" | "error" = "loading";

let loading: Promise<void> | undefined;
/** Fetches what the shop sells, if nobody has. */
export function loadCatalog() {
  if (roomState.products) return undefined;
  loading ??= load().finally(() => {
    loading = undefined;
    roomEvents.emit("zolu-catalog");
  });
  return loading;
}

async function load() {
  catalogState = "loading";
  const asked = requestHost("catalog");
  roomEvents.emit("zolu-catalog");
  try {
    const { products, blindBox } = await asked;
    if (!Array.isArray(products)) throw new Hitch("商品目录响应异常");
    if (!roomState.products) amendRoom({ products, blindBox });
  } catch (error) {
    noteMistake(error);
    catalogState = "error";
  }
}

export const findProduct = (id: string) => roomState.products?.find((product) => product.id === id);

/** How often she can use it now without paying. */
export function interactionStock(id: string) {
  const product = findProduct(id);
  const free = product?.starter ? (roomState.starter?.[product.slot as "food" | "play"] ?? 0) : 0;
  return (roomState.inventory?.[id] ?? 0) + free;
}

/** What one go costs; nothing when coins can't buy it. */
export function interactionPrice(id: string) {
  if (interactionStock(id) > 0) return 0;
  const product = findProduct(id);
  return product && !product.bundle && Number.isSafeInteger(product.price) && product.price >= 0
    ? product.price
    : undefined;
}
