/*
 * Runs the paged list against a small server in memory that cuts its pages by number. Each test
 * gets its own server and list from `shelf`, changes the server's entries or its `before` hook
 * between calls, and compares the ids shown. The first test is about removed and added entries,
 * the second about failed and late pages.
 */
import { effectScope } from "vue";
import { expect, test } from "vitest";
import { ApiError } from "./ApiError";
import { testBrowser } from "./testBrowser";
import type { PageAsked } from "./usePages";

testBrowser(() => null);
/**
 * Imported only here, so that the stubs are in place when the module and its own imports load.
 */
const { usePages } = await import("./usePages");

type Entry = { id: number };
/** A server with so many entries, which pages by number; a page can be held back or refused. */
function shelf(count: number) {
  const entries = Array.from({ length: count }, (_, id): Entry => ({ id }));
  const asked: PageAsked[] = [];
  // Runs once the request is noted and before the page is cut: a pending promise holds the page
  // back, a rejected one refuses it.
  const server = { entries, asked, before: (_page: PageAsked): unknown => undefined };
  // The load underneath registers a watcher and a dispose hook, which need a scope to belong to
  // outside a component.
  const pages = effectScope().run(() =>
    usePages(
      async (page) => {
        asked.push(page);
        await server.before(page);
        const start = (page.pageNum - 1) * page.pageSize;
        return {
          list: entries.slice(start, start + page.pageSize).map((entry) => ({ ...entry })),
          total: entries.length,
        };
      },
      ({ id }: Entry) => String(id),
    ),
  )!;
  const shown = () => pages.entries.value.map(({ id }) => id);
  return { server, pages, shown };
}
const upTo = (end: number, but: number[] = []) =>
  Array.from({ length: end }, (_, id) => id).filter((id) => !but.includes(id));

test("what is let go takes no other entry with it, and what comes new none twice", async () => {
  const { server, pages, shown } = shelf(50);
  await pages.load();
  const gone = [3, 7];
  for (const id of gone) {
    server.entries.splice(
      server.entries.findIndex((entry) => entry.id === id),
      1,
    );
    pages.remove({ id });
  }
  expect(pages.total.value).toBe(48);
  // With two removed, page 1 is asked for again and brings 20 and 21, which had moved up into it.
  // The next call reads page 2, 22 to 41.
  await pages.loadMore();
  await pages.loadMore();
  server.entries.unshift({ id: 99 }); // kept on another phone
  // The new entry has pushed 41 on to page 3, where it comes a second time and is skipped by its
  // key.
  await pages.loadMore();
  expect(shown()).toEqual(upTo(50, gone));
  expect(pages.isWhole.value).toBe(true);

  // Back on the page: as long as it was, with the new one.
  await pages.load();
  // 48 entries were shown, so one request for three pages, 60 entries, brings the whole list.
  expect(shown()).toEqual([99, ...upTo(50, gone)]);
});

test("a failed page waits to be asked for, and a late one changes no other list", async () => {
  const { server, pages, shown } = shelf(60);
  await pages.load();
  server.before = () => Promise.reject(new ApiError(-1));
  await pages.loadMore();
  expect([pages.more.value, shown().length]).toEqual(["failed", 20]);

  let letGo = () => {};
  // Only further pages are held back; the restart asks for page 1 and gets through.
  server.before = ({ pageNum }) => (pageNum > 1 ? new Promise<void>((resolve) => (letGo = resolve)) : undefined);
  const late = pages.loadMore();
  await pages.restart();
  letGo();
  await late;
  expect([pages.more.value, shown()]).toEqual(["ready", upTo(20)]);
});
