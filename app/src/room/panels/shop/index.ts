import { h } from "vue";
import { later } from "../../later";
import type { Panel } from "../../places";
import { goTo, route } from "../../route";
import ShopLink from "./ShopLink.vue";

const ShopPage = later(
  () => import("./ShopPage.vue"),
  () => goTo("room"),
);

export const shop: Panel = {
  "shop-link": ShopLink,
  "try-on": later(() => import("./TryOnBar.vue")),
  "shop-page": () => route.value === "shop" && h(ShopPage),
};
