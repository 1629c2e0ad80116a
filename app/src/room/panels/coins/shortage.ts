import { ref } from "vue";
import { roomEvents } from "../../events";
import { closeTray } from "../tray/menus";

/** Her coins don't reach, for something at this price if it has one. */
export const isShort = ref(false);
export const missingPrice = ref<number>();
roomEvents.on("zolu-coin-prompt", (price) => {
  closeTray(false);
  missingPrice.value = price;
  isShort.value = true;
});
roomEvents.on("zolu-shop-route", () => (isShort.value = false));
