import { openAhead } from "./openAhead";

/** Nobody waits for this, so it waits until nothing else is asked for. */
const restMs = 8000;
const whenIdle = (run: () => void) =>
  "requestIdleCallback" in window ? requestIdleCallback(run, { timeout: 10_000 }) : setTimeout(run);

/**
 * Fetches another page of ours with all that it names, one after the other, while this one rests: when it is opened, the
 * browser has everything, and has begun. Who pays for each megabyte is spared it.
 */
export function fetchAhead(address: string) {
  const { connection } = navigator as { connection?: { saveData?: boolean } };
  if (connection?.saveData) return;
  setTimeout(() => whenIdle(() => void fetchPage(address).catch(() => undefined)), restMs); // it comes when it's opened
}

async function fetchPage(address: string) {
  const page = await (await fetch(address, { priority: "low" })).text();
  // Only what has its content in its name stays with the browser.
  const files = [...page.matchAll(/(?:src|href)="([^"]+-[\w-]{8}\.\w+)"/g)].map(
    ([, file]) => new URL(file!, new URL(address, location.href)).href,
  );
  for (const file of files) await (await fetch(file, { priority: "low" })).arrayBuffer();
  const compiler = new Worker(new URL("./compileAhead.ts", import.meta.url), { type: "module" });
  compiler.addEventListener("message", () => openAhead(address));
  compiler.postMessage(files.filter((file) => file.endsWith(".js")));
}
