/** One page of ours that lies open before she comes to it, out of sight: it gets ready, and waits until it is told. */
let early: HTMLIFrameElement | undefined;
let visited: HTMLIFrameElement | undefined;

/** Only where a frame keeps what is in it when it is moved to its place. */
const canMove = typeof Element !== "undefined" && "moveBefore" in Element.prototype;
const move = (frame: HTMLIFrameElement, place: HTMLElement) =>
  (place as unknown as { moveBefore(node: Node, before: null): void }).moveBefore(frame, null);

export function openAhead(address: string) {
  if (early || !canMove || (visited?.isConnected && !visited.hidden)) return;
  early = newFrame(address);
  early.hidden = true;
  document.body.append(early);
}

/** Whether one lies open. What couldn't be fetched goes, so that it can be tried again. */
export function isOpenAhead() {
  if (early?.contentDocument) return true;
  early?.remove();
  early = undefined;
  return false;
}

/** She looks elsewhere, maybe for a moment only: the page stays as it is, out of sight, until somebody removes it. */
export function putAside(frame: HTMLIFrameElement) {
  if (!canMove) return false;
  frame.hidden = true;
  move(frame, document.body);
  return true;
}

/** Puts the page into its place. Answers whether it was open before. */
export function openFrame(address: string, place: HTMLElement) {
  // One without a document shows what the browser says of a page that it couldn't get.
  const open = [visited, early].find(
    (frame) => frame?.hidden && frame.contentDocument && frame.getAttribute("src") === address,
  );
  for (const other of [visited, early]) if (other !== open) other?.remove();
  early = undefined;
  visited = open ?? newFrame(address);
  if (open) {
    move(open, place);
    open.hidden = false;
  } else place.append(visited);
  return { frame: visited, isReady: !!open };
}

const newFrame = (src: string) =>
  Object.assign(document.createElement("iframe"), { src, allow: "autoplay; fullscreen; clipboard-write" });
