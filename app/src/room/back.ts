import { shallowReactive, watch } from "vue";
import { closeTopModal, topModal } from "../platform/modals";
import { fromTab, postToHost } from "./host";

type Layer = { isOpen: () => boolean; close: () => void };
const layers = shallowReactive<Layer[]>([]);

/** What else than a dialog the back key closes. */
export const closesWithBack = (isOpen: Layer["isOpen"], close: Layer["close"]) => void layers.push({ isOpen, close });

const openLayer = () => layers.findLast(({ isOpen }) => isOpen());

// The key belongs to the app, and would leave it: so the tab is told as soon as there is anything to close.
watch(
  () => topModal() !== undefined || openLayer() !== undefined,
  (open) => postToHost({ type: "zolu-over", open }),
);
fromTab.on("zolu-back", () => closeTopModal() || openLayer()?.close());
