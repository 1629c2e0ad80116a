import { h, markRaw, shallowReactive, type Component } from "vue";
import { getCurrentPage, type Page } from "./stack";

/** A pop-up that was laid over a page. It goes with its page, and stays under whatever opens on top of it. */
export type Layer = { key: number; popup: Component; props: () => object; show: boolean; closed?: () => void };

let nextKey = 0;

/** What a pop-up is given besides `show`. */
type PropsOf<Popup> = Popup extends new (...args: never[]) => { $props: infer Props }
  ? Omit<Props, "show" | "onUpdate:show">
  : object;

/**
 * Opens a pop-up over the page in front, without a place in that page's template. The pop-up has `v-model:show`;
 * its other properties and listeners come from `props`, which is read again whenever what it uses changes.
 * Answers with how to close it; `closed` hears that it is, whoever did it.
 */
export function openOver<Popup extends Component>(
  popup: Popup,
  props = () => ({}) as PropsOf<Popup>,
  closed?: () => void,
) {
  const layer = shallowReactive<Layer>({ key: nextKey++, popup: markRaw(popup), props, show: true, closed });
  getCurrentPage()?.layers.push(layer);
  return () => close(layer);
}

function close(layer: Layer) {
  layer.show = false;
  layer.closed?.();
}

/**
 * A pop-up as a question: `await ask(UnitList, (choose: (unit: Unit) => void) => ({ bookId, onSelect: choose }))`. It
 * closes with the answer; nothing when the learner thought better of it.
 */
export function ask<Answer, Popup extends Component>(
  popup: Popup,
  props: (answer: (given: Answer) => void) => PropsOf<Popup>,
): Promise<Answer | undefined> {
  return new Promise((resolve) => {
    const answer = (given: Answer) => {
      resolve(given);
      done();
    };
    // It may close before it says what was chosen.
    const done = openOver(
      popup,
      () => props(answer),
      () => queueMicrotask(() => resolve(undefined)),
    );
  });
}

/** For a pop-up that needs something first: nothing when the learner has gone on to another page meanwhile. */
export async function whileHere<Reply>(asked: Promise<Reply>): Promise<Reply | undefined> {
  const page = getCurrentPage();
  const reply = await asked;
  return page === getCurrentPage() ? reply : undefined;
}

export const drawLayers = ({ layers }: Page) =>
  layers.map((layer) =>
    h(layer.popup, {
      ...layer.props(),
      key: layer.key,
      show: layer.show,
      "onUpdate:show": (show: boolean) => (show ? (layer.show = true) : close(layer)),
      onAfterLeave: () => layers.splice(layers.indexOf(layer), 1),
    }),
  );
