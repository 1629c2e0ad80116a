import { defineAsyncComponent, type Component } from "vue";
import { online, whenReachable } from "../platform/network";
import { roomEvents } from "./events";
import { showHint } from "./page";

type Load = () => Promise<{ default: Component }>;
/** What she doesn't see before him would only keep him waiting. */
const pictureStands = new Promise((resolve) => roomEvents.on("zolu-room-ready", resolve));
const wanted: Load[] = [];
const standing: Load[] = [];
const arrived = new WeakSet<Load>();

/**
 * For what only some of her taps open: `later(() => import("./DiaryBook.vue"))`. It is fetched while the page rests, so
 * that it opens with the tap, also in a tunnel. Where it can't be had, `close` takes her tap back, so that the next one
 * opens it; what belongs to the page, and has no `close`, comes with the network, and after Zolu's first picture.
 */
export function later(load: Load, close?: () => void) {
  wanted.push(load);
  return fetched(load, !!close, close);
}
/** For what stands there before anybody taps. It is fetched before she comes, where the page is opened ahead. */
export function atOnce(load: Load) {
  standing.push(load);
  return fetched(load, true);
}

const fetched = (load: Load, isSeen: boolean, close?: () => void) =>
  defineAsyncComponent({
    // A browser remembers until the next reload that a module didn't come, so none is asked for without a network.
    async loader() {
      if (!isSeen) await pictureStands;
      if (!online.value && !arrived.has(load)) throw new Error("no network");
      return load();
    },
    onError(_error, retry, fail, tries) {
      if (close || tries === 1) showHint("网络异常，请稍后再试");
      close?.();
      if (close || tries > 5) fail();
      else void whenReachable().then(retry);
    },
  });

const pause = () => new Promise((resolve) => (self.requestIdleCallback ?? setTimeout)(resolve));
async function fetchAll(loads: Load[], rest: () => Promise<unknown>) {
  for (const load of loads) {
    await rest();
    if (online.value)
      await load()
        .then(() => arrived.add(load))
        .catch(() => undefined);
  }
}
export const fetchAhead = () => fetchAll(wanted, pause);
export const fetchStanding = (rest: () => Promise<unknown>) => fetchAll(standing, rest);
