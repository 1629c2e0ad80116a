import { h, markRaw, shallowReactive, type Component } from "vue";
import { getCurrentPage, type Page } from "./stack";

/** A pop-up that was laid over a page. It goes with its page, and stays under whatever opens on top of it. */
export type Layer = { key: number; popup: Component; props: () => object; show: boolean };

let nextKey = 0;

/**
 * Opens a pop-up over the page in front, without a place in that page's template. The pop-up has `v-model:show`;
 * its other properties and listeners come from `props`, which is read again whenever what it uses changes.
 * Answers with how to close it.
 */
export function openOver(popup: Component, props: () => object): () => void {
  const layer = shallowReactive<Layer>({ key: nextKey++, popup: markRaw(popup), props, show: true });
  getCurrentPage()?.layers.push(layer);
  return () => void (layer.show = false);
}

export const drawLayers = ({ layers }: Page) =>
  layers.map((layer) =>
    h(layer.popup, {
      ...layer.props(),
      key: layer.key,
      show: layer.show,
      "onUpdate:show": (show: boolean) => (layer.show = show),
      onAfterLeave: () => layers.splice(layers.indexOf(layer), 1),
    }),
  );
