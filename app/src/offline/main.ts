/*
 * Stands between the app and the network, in a thread of its own (a service worker), so that the app opens without one.
 * The server writes the `edition` before it: whenever a page or a setting of its changes, browsers find another file here
 * and install it beside the old one, which goes on until nobody uses it any more.
 */
export {}; // a module, so that its names are its own
declare const edition: string;

type Work = Event & { waitUntil: (done: Promise<unknown>) => void };
type Asked = Work & { request: Request; respondWith: (answer: Promise<Response>) => void };
type Worker = {
  addEventListener(name: "install" | "activate", run: (event: Work) => void): void;
  addEventListener(name: "fetch", run: (event: Asked) => void): void;
  addEventListener(name: "message", run: (event: MessageEvent<unknown>) => void): void;
  skipWaiting: () => Promise<void>;
  clients: {
    claim: () => Promise<void>;
    matchAll: (which: { type: "window"; includeUncontrolled: true }) => Promise<{ frameType: string }[]>;
  };
};
const worker = self as unknown as Worker;

/** The whole app, as one edition of the server hands it out. */
const app = `app ${edition}`;
/** Pictures, recordings and films that she has met, whatever the edition. */
const met = "met";
const mostMet = 3000;

worker.addEventListener("install", (event) => event.waitUntil(fetchApp()));
worker.addEventListener("activate", (event) => event.waitUntil(begin()));
// The app says when nobody would notice, or when she wants it.
worker.addEventListener("message", ({ data }) => void takeOver(data === "take over now"));

async function takeOver(isWanted: boolean) {
  const open = await worker.clients.matchAll({ type: "window", includeUncontrolled: true });
  // Another tab may be in the middle of something, which goes on with the edition that it began with.
  if (isWanted || open.filter(({ frameType }) => frameType !== "nested").length < 2) await worker.skipWaiting();
}

async function fetchApp() {
  const whole = (path: string) =>
    fetch(path, { cache: "no-store" }).then((answer) => {
      if (!answer.ok) throw new Error(`${path}: ${answer.status}`);
      return answer;
    });
  const [page, files] = await Promise.all([whole("/"), whole("/offline.json")]);
  const cache = await caches.open(app);
  const { texts, others } = (await files.json()) as { texts: Record<string, string>; others: string[] };
  await cache.addAll(others);
  await Promise.all(
    Object.entries(texts).map(([path, text]) =>
      cache.put(path, new Response(text, { headers: { "content-type": typeOf(path) } })),
    ),
  );
  await cache.put("/", page);
}

const types: Record<string, string> = { js: "text/javascript", css: "text/css", svg: "image/svg+xml" };
const typeOf = (path: string) => `${types[path.split(".").at(-1)!]}; charset=utf-8`;

async function begin() {
  for (const name of await caches.keys()) if (name.startsWith("app ") && name !== app) await caches.delete(name);
  await worker.clients.claim();
}

/** What a server may say differently the next time, or to somebody else, is never answered from here. */
const isKept = (path: string) =>
  /^\/(assets|art|icons|static|resource|pictures|covers|monsters|medals|articles|article-categories|chapter-pictures|stories|films|chapter-recordings|pronounce|ability|voice|terms|hybrid)\//.test(
    path,
  );

worker.addEventListener("fetch", (event) => {
  const { request } = event;
  const { origin, pathname } = new URL(request.url);
  if (request.method !== "GET" || origin !== location.origin) return;
  if (pathname === "/" || pathname === "/index.html") event.respondWith(page(request));
  else if (isKept(pathname)) event.respondWith(keptOrFetched(event));
});

async function page(request: Request) {
  return (await (await caches.open(app)).match("/")) ?? fetch(request);
}

let boxes: Promise<Cache[]> | undefined;

async function keptOrFetched(event: Asked) {
  const { request } = event;
  const [ours, others] = await (boxes ??= Promise.all([caches.open(app), caches.open(met)]));
  const known = (await ours!.match(request.url)) ?? (await others!.match(request.url));
  const range = /^bytes=(\d+)-(\d*)$/.exec(request.headers.get("range") ?? "");
  if (known) {
    // A drawing may have been mended. Nothing is asked while the browser itself still believes its copy.
    if (!range && !/^\/assets\//.test(new URL(request.url).pathname))
      event.waitUntil(meet(request).catch(() => undefined));
    return range ? part(known, range) : known;
  }
  // Players ask for a recording from its beginning on: then it is fetched whole, and plays while it comes.
  if (!range) return meet(request);
  return range[1] === "0" && !range[2] ? begun(await meet(new Request(request.url))) : fetch(request);
}

let newMet = 0;
async function meet(request: Request) {
  const answer = await fetch(request);
  if (answer.status !== 200 || answer.type !== "basic") return answer;
  const copy = answer.clone();
  void caches.open(met).then(
    async (cache) => {
      await cache.put(request.url, copy);
      if (newMet++ % 100) return;
      const all = await cache.keys(); // the oldest first
      await Promise.all(all.slice(0, Math.max(0, all.length - mostMet)).map((old) => cache.delete(old)));
    },
    () => undefined,
  );
  return answer;
}

function begun(whole: Response) {
  const length = Number(whole.headers.get("content-length"));
  if (whole.status !== 200 || !length) return whole;
  const headers = new Headers(whole.headers);
  headers.set("content-range", `bytes 0-${length - 1}/${length}`);
  return new Response(whole.body, { status: 206, headers });
}

async function part(whole: Response, [, from, to]: RegExpExecArray) {
  const all = await whole.blob();
  const start = Number(from);
  const end = Math.min(to ? Number(to) : Infinity, all.size - 1);
  const headers = new Headers(whole.headers);
  headers.set("content-range", start > end ? `bytes */${all.size}` : `bytes ${start}-${end}/${all.size}`);
  headers.set("content-length", String(Math.max(0, end - start + 1)));
  return new Response(all.slice(start, end + 1), { status: start > end ? 416 : 206, headers });
}
