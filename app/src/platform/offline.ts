import { confirmDialog } from "./dialogs";
import { asNow } from "./edition";
import { topModal } from "./modals";
import { getCurrentPage, pages } from "./pages/stack";

/*
 * The phone keeps the app itself (`src/offline`), so it opens without a network. Browsers allow this only where they trust
 * the address: on this machine, or by a certificate that the phone knows.
 */
let entry: ServiceWorkerRegistration | undefined;

/** She has asked for the newer app. */
let isWanted = false;

/** On a tab with nothing open, and nobody looking: the reload leaves all as it was. */
const isResting = () =>
  document.visibilityState === "hidden" &&
  pages.length === 1 &&
  !getCurrentPage()!.guards.size &&
  !topModal() &&
  navigator.mediaSession?.playbackState !== "playing";

/** Answers once the phone has the app, and keeps what it fetches; never where it can't. */
export const whenKept = () =>
  new Promise<void>((kept) => {
    const thread = navigator.serviceWorker;
    if (thread?.controller) kept();
    else thread?.addEventListener("controllerchange", () => kept(), { once: true });
  });

/** Once the first screen is there: the phone fetches the rest of the app, half a megabyte, and keeps it. */
export async function keepApp() {
  entry = await navigator.serviceWorker?.register("/offline.js").catch(() => undefined);
  if (!entry) return;
  let isKept = navigator.serviceWorker.controller !== null;
  navigator.serviceWorker.addEventListener("controllerchange", () => {
    // The very first one finds its page as it should be.
    if (!isKept) void keepWhatCame();
    else if (isWanted || isResting()) location.reload();
    isKept = true;
  });
  document.addEventListener("visibilitychange", () => {
    if (document.visibilityState === "hidden") void entry!.update().catch(() => undefined);
  });
  setInterval(() => isResting() && entry!.waiting?.postMessage("take over"), 20_000);
}

/**
 * On her first visit much has come before the thread that keeps it: covers and pictures, and Zolu's whole page. It comes
 * again, most of it from the browser's own store.
 */
async function keepWhatCame() {
  const frames = [...document.querySelectorAll("iframe")].filter(({ contentDocument }) => contentDocument);
  const came = [window, ...frames.map(({ contentWindow }) => contentWindow!)].flatMap(({ performance }) =>
    (performance.getEntriesByType("resource") as PerformanceResourceTiming[])
      .filter(({ initiatorType }) => !["video", "audio"].includes(initiatorType))
      .map(({ name }) => name),
  );
  const isOurs = (address: string) => new URL(address).origin === location.origin && !address.includes("/kq/");
  for (const address of [...frames.map(({ src }) => src), ...came].filter(isOurs))
    await keepFiles([address]).catch(() => undefined); // the others may come
}

/** Fetches what the phone should have later. Without the thread of `src/offline` nothing would be kept, so nothing is fetched. */
export async function keepFiles(addresses: readonly string[]) {
  if (!navigator.serviceWorker?.controller) return;
  for (const address of new Set(addresses.map(asNow)))
    if (!(await caches.match(address))) {
      // Whoever waits for a sound goes first.
      const answer = await fetch(address, { headers: { purpose: "prefetch" } });
      if (!answer.ok) throw new Error(`${address}: ${answer.status}`);
      await answer.blob();
    }
}

/** Browsers clear what they weren't asked to keep, and iPhones do so after a week. */
export async function keepForGood() {
  if (!(await navigator.storage?.persisted?.())) await navigator.storage?.persist?.();
}

let looking: Promise<void> | undefined;
/** The server doesn't know what this app asks for: most likely it has a newer one. She is asked once, however much is refused. */
export const lookForNewer = () => (looking ??= look().finally(() => (looking = undefined)));
async function look() {
  await entry?.update().catch(() => undefined);
  const coming = entry?.installing;
  if (coming) await new Promise((resolve) => coming.addEventListener("statechange", resolve, { once: true }));
  if (!entry?.waiting) return;
  isWanted = await confirmDialog({
    title: "应用有新版本",
    text: "更新后就能继续，学习记录都在。",
    confirm: "现在更新",
  });
  if (isWanted) entry.waiting.postMessage("take over now");
}
