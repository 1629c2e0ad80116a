import type { FeatureCode } from "@velmo/protocol";
import { ref, shallowReactive, type Component } from "vue";
import { dismissDialogs, showToast } from "../dialogs";
import { closeTopModal, topModal } from "../modals";
import type { Layer } from "./over";
import { fetchAhead, pageFile } from "./pageFile";

/** One row of the route table. A page without a file can't be opened, and nothing leads to it. */
export type Route = {
  title?: string;
  /** Place in the tab bar. */
  tab?: number;
  /** Has the default navigation bar; the others draw their own. */
  bar?: boolean;
  /** Can be pulled down to load anew. */
  pullDown?: boolean;
  /** It asks something and has no key for what plays elsewhere, so that falls silent. */
  asks?: boolean;
  /** What the page is for, in the words of the usage report. */
  feature?: FeatureCode;
  file?: () => Promise<{ default: Component }>;
};
export type Routes = Record<string, Route>;

/** "input" is any touch, click or key on the page: a sign that somebody is using it. */
export type PageHook = "show" | "leave" | "hide" | "unload" | "resize" | "pullDownRefresh" | "reachBottom" | "input";

/** A page on the stack. Pages of one address can lie on each other, each with a query and a life of its own. */
export type Page = {
  key: number;
  /** The component's name, by which KeepAlive knows which page has been left for good. */
  name: string;
  url: string;
  /** With its leading slash, without the query. */
  path: string;
  query: Record<string, string>;
  file?: Component;
  hooks: Map<PageHook, Set<() => unknown>>;
  /** Each may keep the learner on the page by answering false. */
  guards: Set<() => boolean | Promise<boolean>>;
  /** Pop-ups that were opened over it, the newest last. */
  layers: Layer[];
  /** When it last came to the front, and when somebody last touched it. */
  shownAt: number;
  usedAt: number;
};

/** Lowest first. After a reload only the top page is drawn; the others wait until somebody comes back to them. */
export const pages = shallowReactive<Page[]>([]);
/** Tab pages live on while another tab is in front. */
export const restingTabs = shallowReactive<Page[]>([]);
/** How the page in front came, so that it can move in from that side. */
export const motion = ref<"" | "forward" | "back">("");

let table: Routes = {};
let home = "";
/** The tab that a page belongs to: there its way back ends. */
let tabUnder = (_url: string) => home;

const pathOf = (url: string) => url.split("?", 1)[0]!;

export const routeOf = (url: string): Route | undefined => table[pathOf(url)];
/** Whether an entry that leads there may be shown. */
export const canOpen = (url: string) => routeOf(url)?.file !== undefined;
/** So that a page can be opened later without a network. */
export const preparePage = (url: string) => fetchAhead(routeOf(url)!.file!);
export const getCurrentPage = () => pages.at(-1);
const isTab = (url: string) => routeOf(url)?.tab !== undefined;

// History entries outlive a reload, so a number must never come twice.
let nextKey = Date.now();

function pageAt(url: string, key = nextKey++): Page {
  const query = Object.fromEntries(new URLSearchParams(url.slice(pathOf(url).length + 1)));
  return {
    key,
    name: `page${key}`,
    url,
    path: pathOf(url),
    query,
    hooks: new Map(),
    guards: new Set(),
    layers: shallowReactive([]),
    shownAt: 0,
    usedAt: 0,
  };
}

let newest = 0;

/** A page's file comes when it is first opened. False when the learner has gone elsewhere meanwhile. */
async function ready(page: Page) {
  const mine = ++newest;
  if (!page.file) {
    const file = routeOf(page.url)?.file;
    if (!file) throw new Error(`no page at ${page.path}`);
    page.file = await pageFile(file);
  }
  return mine === newest;
}

function draw(next: Page[], how: typeof motion.value) {
  const bottom = pages[0];
  const resting = restingTabs.filter((tab) => tab !== next[0] && tab.path !== bottom?.path);
  if (bottom && bottom !== next[0] && isTab(bottom.path)) resting.push(bottom);
  restingTabs.splice(0, restingTabs.length, ...resting);
  motion.value = how;
  pages.splice(0, pages.length, ...next);
}

/*
 * Each history entry holds the whole stack, lowest page first, and lies as deep as its stack is high. So the
 * browser's own back and forward fit, and a reload finds everything again. Below the first page lies one more entry,
 * the floor: without it the back key would leave the app from a tab before anybody heard of it.
 */
type Way = { key: number; url: string }[];
const wayOf = (state: unknown) => (state as { way?: Way } | null)?.way;
function write(how: "pushState" | "replaceState", stack: Page[]) {
  history[how]({ way: stack.map(({ key, url }) => ({ key, url })) }, "", `#${stack.at(-1)!.url}`);
}

let turn: Promise<unknown> = Promise.resolve();

/** One move at a time: the browser's history answers late, and a learner's taps don't wait for it. */
function inTurn(move: () => Promise<void> | void) {
  const mine = turn.then(move);
  turn = mine.catch(() => undefined); // whoever asked for it hears of its failure
  return mine;
}

let arrived: (() => void) | undefined;

/** Moves to the history entry of that depth, without drawing what lies there. */
async function travelTo(depth: number) {
  for (;;) {
    // An entry that isn't ours yet comes from a link, and lies on top.
    const steps = depth - (wayOf(history.state)?.length ?? pages.length + 1);
    if (steps === 0) return;
    const moved = await new Promise<boolean>((resolve) => {
      arrived = () => resolve(true);
      setTimeout(resolve, 1000, false);
      history.go(steps);
    });
    arrived = undefined;
    if (!moved) return; // the browser has forgotten that entry
  }
}

/** Draws the stack that the current history entry holds; pages that are alive keep their state. */
async function drawEntry() {
  const way = wayOf(history.state) ?? [];
  const known = [...pages, ...restingTabs];
  const stack = way.map(({ key, url }) => known.find((page) => page.key === key) ?? pageAt(url, key));
  if (!stack.length || !canOpen(stack.at(-1)!.url)) stack.splice(-1, 1, pageAt(home));
  if (!(await ready(stack.at(-1)!))) return;
  await inTurn(() => {
    const stands = wayOf(history.state)?.at(-1)?.key === way.at(-1)?.key;
    if (stands) draw(stack, stack.length < pages.length ? "back" : "forward"); // else the browser has moved on
  });
}

/** Puts a page there, on top of the lowest `depth` pages. */
async function put(page: Page, depth: () => number, how: typeof motion.value) {
  if (!(await ready(page))) return false;
  await inTurn(async () => {
    const next = [...pages.slice(0, depth()), page];
    const opens = next.length > pages.length;
    await travelTo(opens ? pages.length : next.length);
    write(opens ? "pushState" : "replaceState", next);
    draw(next, how);
  });
  return true;
}

let opening = "";

/** Opens a page on top of this one. A second tap while it loads opens no second one. */
export async function navigateTo(url: string) {
  if (isTab(url)) return switchTab(url);
  if (opening === url) return;
  opening = url;
  try {
    await put(pageAt(url), () => pages.length, "forward");
  } finally {
    opening = "";
  }
}

/** Opens a page in place of this one; it comes like any other when it is a step `forward`. */
export async function redirectTo(url: string, how: "forward" | "" = "") {
  if (isTab(url)) return switchTab(url);
  await put(pageAt(url), () => pages.length - 1, how);
}

/** Leaves everything and stands on a tab, as it was left. */
export async function switchTab(url: string) {
  await put([...pages.slice(0, 1), ...restingTabs].find((tab) => tab.url === url) ?? pageAt(url), () => 0, "");
}

/** Leaves everything, the tabs' state included. */
export async function reLaunch(url: string) {
  if (await put(pageAt(url), () => 0, "")) restingTabs.splice(0);
}

/** What the arrow in a bar does. The browser's button and the phone's back key come to the same, by way of the history. */
export function navigateBack(steps = 1) {
  leave(steps).catch(onPageFailure);
}

/** For who has something to do on the page below. */
export const comeBack = () => leave(1);

async function leave(steps: number) {
  const top = getCurrentPage();
  if (!top || !(await mayLeave(top))) return;
  if (pages.length === 1) return isTab(top.path) ? undefined : switchTab(tabUnder(top.path));
  await inTurn(async () => {
    if (top === getCurrentPage()) await travelTo(Math.max(1, pages.length - steps));
  });
  await drawEntry();
}

/** The newest guard is asked first: it belongs to what lies on top. */
async function mayLeave(page: Page) {
  for (const guard of [...page.guards].reverse()) if (!(await guard())) return false;
  return true;
}

/** From the floor, back to whatever was open before the app. */
async function leaveApp() {
  const left = new Promise<boolean>((resolve) => {
    addEventListener("pagehide", () => resolve(true), { once: true });
    setTimeout(resolve, 500, false);
  });
  history.back();
  // Nothing was: then the phone ends the app with the next press, if that comes soon.
  if (!(await left) && /Android/.test(navigator.userAgent)) showToast("再按一次退出");
  await new Promise((resolve) => setTimeout(resolve, 2000));
  if (wayOf(history.state)?.length === 0) await inTurn(() => travelTo(pages.length));
}

/** The browser has moved already when it tells us. */
async function followHistory() {
  const way = wayOf(history.state);
  const stay = () => inTurn(() => travelTo(pages.length));
  if (!way) {
    const url = location.hash.slice(1);
    await stay();
    if (!canOpen(url)) return;
    dismissDialogs();
    return navigateTo(url);
  }
  const isAsked = topModal() !== undefined || getCurrentPage()!.guards.size > 0;
  if (!way.length && !isAsked) return leaveApp();
  const steps = pages.length - way.length;
  if (steps > 0 && isAsked) {
    await stay(); // as if nothing had happened, until we know
    if (closeTopModal()) return;
    if (way.length) await leave(steps);
    else if (await mayLeave(getCurrentPage()!)) {
      await inTurn(() => travelTo(0));
      await leaveApp();
    }
    return;
  }
  if (steps < 0) dismissDialogs();
  try {
    await drawEntry();
  } catch (error) {
    await stay();
    throw error;
  }
}

const everywhere = new Map<PageHook, Set<(page: Page) => unknown>>();

/** Listens to a hook of all pages, before the page's own listeners. Answers with how to stop it. */
export function onEveryPage(hook: PageHook, run: (page: Page) => unknown) {
  const listeners = everywhere.get(hook) ?? new Set();
  everywhere.set(hook, listeners.add(run));
  return () => listeners.delete(run);
}

/** Runs a hook's listeners; a failure in one goes to `onPageFailure` and stops no other. */
export function runHook(page: Page, hook: PageHook) {
  return Promise.all(
    [...(everywhere.get(hook) ?? []), ...(page.hooks.get(hook) ?? [])].map(async (run) => {
      try {
        await run(page);
      } catch (error) {
        onPageFailure(error);
      }
    }),
  );
}
let onPageFailure: (error: unknown) => void = console.error;

/** Opens the page that the address names, or the one that lay in front before a reload; `first` when it names none. */
export async function startPages(
  routes: Routes,
  entry: string,
  failed: (error: unknown) => void,
  first = entry,
  tabOf = tabUnder,
) {
  table = routes;
  home = entry;
  tabUnder = tabOf;
  onPageFailure = failed;
  history.scrollRestoration = "manual";
  const asked = location.hash.slice(1);
  if (!wayOf(history.state)?.length) {
    const deep = canOpen(asked) && !isTab(asked);
    const bottom = pageAt(deep ? tabUnder(asked) : canOpen(asked) ? asked : first);
    history.replaceState({ way: [] }, "");
    write("pushState", [bottom]);
    if (deep) write("pushState", [bottom, pageAt(asked)]); // a link into the app has a way home
  }
  await drawEntry();
  motion.value = "";
  addEventListener("popstate", () => (arrived ? arrived() : void followHistory().catch(failed)));
}
