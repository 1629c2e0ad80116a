/** Nobody waits for this, so it waits until nothing else is asked for. */
const restMs = 8000;
const whenIdle = (run: () => void) =>
  "requestIdleCallback" in window ? requestIdleCallback(run, { timeout: 10_000 }) : setTimeout(run);

/**
 * Fetches another page of ours with all that it names, one after the other, while this one rests: when it is opened, the
 * browser has everything. Who pays for each megabyte is spared it.
 */
export function fetchAhead(address: string) {
  const { connection } = navigator as { connection?: { saveData?: boolean } };
  if (connection?.saveData) return;
  setTimeout(() => whenIdle(() => void fetchPage(address).catch(() => undefined)), restMs); // it comes when it's opened
}

async function fetchPage(address: string) {
  const page = await (await fetch(address, { priority: "low" })).text();
  // Only what has its content in its name stays with the browser.
  for (const [, file] of page.matchAll(/(?:src|href)="([^"]+-[\w-]{8}\.\w+)"/g))
    await (await fetch(new URL(file!, new URL(address, location.href)), { priority: "low" })).arrayBuffer();
}
