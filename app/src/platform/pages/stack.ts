import { shallowReactive, type Component } from "vue";

/** One row of the route table. A page without a file can't be opened, and nothing leads to it. */
export type Route = {
  title?: string;
  /** Place in the tab bar. */
  tab?: number;
  /** Has the default navigation bar; the others draw their own. */
  bar?: boolean;
  /** Can be pulled down to load anew. */
  pullDown?: boolean;
  /** What the page is for, in the words of the usage report. */
  feature?: string;
  file?: () => Promise<{ default: Component }>;
};
export type Routes = Record<string, Route>;

/** "input" is any touch, click or key on the page: a sign that somebody is using it. */
export type PageHook = "show" | "hide" | "unload" | "resize" | "pullDownRefresh" | "reachBottom" | "input";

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
};

/** Lowest first. After a reload only the top page is drawn; the others wait until somebody comes back to them. */
export const pages = shallowReactive<Page[]>([]);
/** Tab pages live on while another tab is in front. */
export const restingTabs = shallowReactive<Page[]>([]);

let table: Routes = {};
let home = "";
let nextKey = 1;
let newest = 0;

const pathOf = (url: string) => url.split("?", 1)[0]!;

export const routeOf = (url: string): Route | undefined => table[pathOf(url)];
/** Whether an entry that leads there may be shown. */
export const canOpen = (url: string) => routeOf(url)?.file !== undefined;
export const topPage = () => pages.at(-1);

function pageAt(url: string): Page {
  const key = nextKey++;
  const query = Object.fromEntries(new URLSearchParams(url.slice(pathOf(url).length + 1)));
  return { key, name: `page${key}`, url, path: pathOf(url), query, hooks: new Map(), guards: new Set() };
}

/** The stack becomes these addresses, lowest first; pages that stay keep their state. */
async function show(urls: string[]): Promise<boolean> {
  const mine = ++newest;
  let same = 0;
  while (same < urls.length && pages[same]?.url === urls[same]) same++;
  const next = [...pages.slice(0, same), ...urls.slice(same).map((url, i) => (same + i === 0 && restingTabs.find((tab) => tab.url === url)) || pageAt(url))];
  const top = next.at(-1)!;
  if (!top.file) {
    const file = routeOf(top.path)?.file;
    if (!file) throw new Error(`no page at ${top.path}`);
    const loaded = (await file()).default;
    if (mine !== newest) return false; // the learner has gone elsewhere meanwhile
    top.file = loaded;
  }
  const bottom = pages[0];
  if (bottom && bottom !== next[0] && routeOf(bottom.path)?.tab !== undefined && !restingTabs.includes(bottom)) restingTabs.push(bottom);
  pages.splice(0, pages.length, ...next);
  return true;
}

type Way = { way?: string[] } | null;
const wayOf = (state: unknown) => (state as Way)?.way;
const currentWay = () => pages.map((page) => page.url);

async function go(urls: string[], how: "push" | "replace") {
  if (!(await show(urls))) return;
  const address = `#${urls.at(-1)}`;
  if (how === "push") history.pushState({ way: urls }, "", address);
  else history.replaceState({ way: urls }, "", address);
}

/** Opens a page on top of this one. A second tap while it loads opens no second one. */
export async function navigateTo(url: string) {
  if (opening === url) return;
  opening = url;
  try {
    await go([...currentWay(), url], "push");
  } finally {
    opening = "";
  }
}
let opening = "";

/** Opens a page in place of this one. */
export const redirectTo = (url: string) => go([...currentWay().slice(0, -1), url], "replace");
/** Leaves everything and stands on a tab. */
export const switchTab = (url: string) => go([url], "push");
/** Leaves everything, the tabs' state included. */
export function reLaunch(url: string) {
  restingTabs.splice(0);
  return go([url], "push");
}

/** The arrow in the bar, the phone's back key and the browser's button are one event: this one. */
export function navigateBack(steps = 1) {
  if (pages.length > steps) history.go(-steps);
  // A page opened by a link has nothing below it.
  else if (pages.length > 1 || topPage()?.path !== pathOf(home)) void leaveFor([home]);
}

async function leaveFor(urls: string[]) {
  const top = topPage();
  if (top && !(await mayLeave(top))) return;
  await go(urls, "replace");
}

async function mayLeave(page: Page) {
  for (const guard of [...page.guards]) if (!(await guard())) return false;
  return true;
}

/** The browser has moved already when it tells us. A guarded page is put back first, then asked. */
async function followHistory(state: unknown) {
  const urls = wayOf(state) ?? [decodeURI(location.hash.slice(1)) || home];
  const top = topPage();
  const stepsBack = pages.length - urls.length;
  if (returning) {
    returning();
    returning = undefined;
    return;
  }
  if (top && top.guards.size > 0 && stepsBack > 0 && !leaving) {
    await new Promise<void>((back) => {
      returning = back;
      history.go(stepsBack);
    });
    if (!(await mayLeave(top))) return;
    leaving = true;
    history.go(-stepsBack);
    return;
  }
  leaving = false;
  await show(canOpen(urls.at(-1)!) ? urls : [home]);
}
let returning: (() => void) | undefined;
let leaving = false;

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

export async function startPages(routes: Routes, entry: string, failed: (error: unknown) => void) {
  table = routes;
  home = entry;
  onPageFailure = failed;
  const asked = wayOf(history.state) ?? [decodeURI(location.hash.slice(1)) || home];
  const urls = canOpen(asked.at(-1)!) ? asked : [home];
  await go(urls, "replace");
  addEventListener("popstate", (event) => void followHistory(event.state).catch(failed));
}
