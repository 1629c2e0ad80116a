import { shallowReactive } from "vue";

type Modal = {
  element: HTMLDialogElement;
  close: () => void;
  /** A question of what she is doing on the page, which waits for the answer and goes on. */
  belongsToPage?: boolean;
};

/** What lies over the page now, the newest last. */
const open = shallowReactive<Modal[]>([]);

/** The element that toasts must stand in to be seen and read out. */
export const topModal = () => open.at(-1)?.element;
/** She has turned to something else: what the page has under way ends. */
export const isInterrupted = () => open.some(({ belongsToPage }) => !belongsToPage);

/** Puts a dialog over everything; the rest of the app can't be touched or focused until it is lowered. */
export function raiseModal(modal: Modal) {
  const { element } = modal;
  element.inert = false;
  element.ariaHidden = null;
  element.removeAttribute("open"); // a page that was put away with its dialog comes back with the mark still on
  element.showModal();
  open.push(modal);
}

/** The focus goes back to where it was. */
export function lowerModal(element: HTMLDialogElement) {
  const place = open.findIndex((modal) => modal.element === element);
  if (place >= 0) open.splice(place, 1);
  element.close();
  // It is seen leaving for a moment, but there is nothing left to tap or to read out.
  element.inert = true;
  element.ariaHidden = "true";
}

export const isRaised = (element: HTMLDialogElement) => open.some((modal) => modal.element === element);

/** The back key closes what lies on top. False when there is nothing. */
export function closeTopModal() {
  const top = open.at(-1);
  top?.close();
  return top !== undefined;
}
