import { defineAsyncComponent, h } from "vue";
import type { Panel } from "../../places";
import { isShort } from "./shortage";
import { startStarterNotice } from "./starter";

const CoinPrompt = defineAsyncComponent(() => import("./CoinPrompt.vue"));
startStarterNotice();

export const coins: Panel = { over: () => isShort.value && h(CoinPrompt) };
