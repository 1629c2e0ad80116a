import { h } from "vue";
import { later } from "../../later";
import type { Panel } from "../../places";
import { isShort } from "./shortage";
import { startStarterNotice } from "./starter";

const CoinPrompt = later(
  () => import("./CoinPrompt.vue"),
  () => (isShort.value = false),
);
startStarterNotice();

export const coins: Panel = { over: () => isShort.value && h(CoinPrompt) };
