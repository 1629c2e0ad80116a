import { inject, onScopeDispose, type InjectionKey } from "vue";
import type { Page, PageHook } from "./stack";

export const pageKey: InjectionKey<Page> = Symbol("page");

/** The page that this component stands on. */
export function usePage(): Page {
  const page = inject(pageKey);
  if (!page) throw new Error("not on a page");
  return page;
}

/** What stood behind the "?" of the page's address. */
export function pageQuery<Q extends object = Record<string, string>>(): Q {
  return usePage().query as Q;
}

function listen(hook: PageHook) {
  return (run: () => unknown) => {
    const { hooks } = usePage();
    const listeners = hooks.get(hook) ?? new Set();
    hooks.set(hook, listeners.add(run));
    onScopeDispose(() => listeners.delete(run));
  };
}

/** Each time the page comes to the front, the first time included: opened, come back to, or the app itself brought back. */
export const onShow = listen("show");
export const onHide = listen("hide");
/** Another page is about to take its place: the last moment in which all of it still stands there. */
export const onLeave = listen("leave");
/** The page has been left for good. */
export const onUnload = listen("unload");
/** Any touch, click or key on the page, before what it leads to. */
export const onInput = listen("input");
export const onResize = listen("resize");
export const onPullDownRefresh = listen("pullDownRefresh");
export const onReachBottom = listen("reachBottom");

/** Asked before the page is left by any way back; false keeps the learner on it. */
export function onBackPress(mayLeave: () => boolean | Promise<boolean>) {
  const { guards } = usePage();
  guards.add(mayLeave);
  onScopeDispose(() => guards.delete(mayLeave));
}
