/** One page of ours that lies open before she comes to it, out of sight: it gets ready, and waits until it is told. */
let early: HTMLIFrameElement | undefined;
let visited: HTMLIFrameElement | undefined;

/** Only where a frame keeps what is in it when it is moved to its place. */
export function openAhead(address: string) {
  if (early || visited?.isConnected || !("moveBefore" in Element.prototype)) return;
  early = newFrame(address);
  early.hidden = true;
  document.body.append(early);
}

/** Puts the page into its place. Answers whether it was open before. */
export function openFrame(address: string, place: HTMLElement) {
  // One without a document shows what the browser says of a page that it couldn't get.
  const isReady = !!early?.contentDocument && early.getAttribute("src") === address;
  visited = isReady ? early! : newFrame(address);
  if (isReady) {
    (place as unknown as { moveBefore(node: Node, before: null): void }).moveBefore(visited, null);
    visited.hidden = false;
  } else {
    early?.remove();
    place.append(visited);
  }
  early = undefined;
  return { frame: visited, isReady };
}

const newFrame = (src: string) =>
  Object.assign(document.createElement("iframe"), { src, allow: "autoplay; fullscreen; clipboard-write" });
