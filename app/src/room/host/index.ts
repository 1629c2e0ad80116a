import type { MessageFromRoom, MessageToRoom } from "@velmo/protocol";
import { createEvents } from "../../platform/events";
import { createBridge } from "./bridge";

export { HostError } from "./bridge";

/** What the tab says of its own accord: the back key, mostly. */
export const fromTab = createEvents<{
  "zolu-visit": void;
  "zolu-away": void;
  "zolu-race-back": void;
  "zolu-back": void;
}>();

/** The room stands in the pet tab's frame, or is opened by itself. */
const tab = typeof window === "undefined" || window.parent === window ? undefined : window.parent;
let post = (message: MessageFromRoom) => {
  tab?.postMessage(message, location.origin);
  return tab !== undefined;
};

export const { requestHost, nextRequestId, postToHost, zoluReceive } = createBridge(
  (message) => post(message),
  ({ type }) => fromTab.emit(type),
);

if (tab)
  addEventListener("message", ({ source, origin, data }: MessageEvent<MessageToRoom>) => {
    if (source === tab && origin === location.origin) zoluReceive(data);
  });

/** For tests: somebody else plays the tab. */
export function standInForTab(answer: typeof post) {
  post = answer;
}

/** While she looks at another page, it is to him as if she had put the phone away. */
fromTab.on("zolu-away", () => {
  const tell = () => document.dispatchEvent(new Event("visibilitychange"));
  Object.defineProperty(document, "hidden", { configurable: true, value: true });
  tell();
  const isBack = fromTab.on("zolu-visit", () => {
    isBack();
    delete (document as { hidden?: boolean }).hidden;
    tell();
  });
});

/** The app may open this page before she does, out of sight: then it gets ready, and waits. */
export const isEarly = typeof window !== "undefined" && (window.frameElement as HTMLElement | null)?.hidden === true;
export const hasCome = new Promise<void>((resolve) => (isEarly ? fromTab.on("zolu-visit", resolve) : resolve()));
