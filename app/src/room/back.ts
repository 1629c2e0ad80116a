import { shallowReactive, watch } from "vue";
import { closeTopModal, topModal } from "../platform/modals";
import { fromTab, postToHost } from "./host";

type Layer = { isOpen: () => boolean; close: () => void };
const layers = shallowReactive<Layer[]>([]);

/** What else than a dialog the back key closes. `isPlace`: she is somewhere else, and whatever lies open there closes first. */
export const closesWithBack = (isOpen: Layer["isOpen"], close: Layer["close"], isPlace = false) =>
  void (isPlace ? layers.unshift({ isOpen, close }) : layers.push({ isOpen, close }));

const openLayer = () => layers.findLast(({ isOpen }) => isOpen());

// The key belongs to the app, and would leave it: so the tab is told as soon as there is anything to close.
watch(
  () => topModal() !== undefined || openLayer() !== undefined,
  (open) => postToHost({ type: "zolu-over", open }),
);
fromTab.on("zolu-back", () => closeTopModal() || openLayer()?.close());
