/*
 * Pins the query text of some links, looks up list kinds by number, and holds the whole `links`
 * table against the routes and the source tree.
 */
import { readdirSync, readFileSync } from "node:fs";
import { fileURLToPath } from "node:url";
import { expect, test } from "vitest";
import { routes } from "../routes";
import { links, wordListKind } from "./links";

/* Shared links and bookmarks hold these for years. */
test.each([
  [links.todaysWords("8", "learned"), "bookId=8&from=5&current=0&filterType=1"],
  [links.todaysWords("8", "review"), "bookId=8&from=5&current=1"],
  [links.learnedWords(true), "from=2&current2=1"],
  [links.photoWords(["sea", "sun"]), "from=7&photoWords=sea%7Csun"],
  [links.wordBattle({ wordIds: "3|4" }), "wordIds=3%7C4&fromType=2"],
  [links.sentenceBook("7", { bookId: 8, unitId: "Unit 1" }), "bookId=8&unitId=Unit+1&from=7"],
])("%s", (address, query) => expect(address.split("?")[1]).toBe(query));

test("a list is known by the number in its address", () => {
  expect(wordListKind("9")).toBe("notebook");
  // `Number(undefined)` is NaN, which equals no number in the table.
  expect(wordListKind(undefined)).toBeUndefined();
});

test("each leads to a page that is written, and somebody takes it", () => {
  const source = fileURLToPath(new URL("..", import.meta.url));
  // Tests are left out, so a link used only there doesn't count as taken. A name is found only
  // where it is written as `links.name`; destructuring would hide it.
  const taken = readdirSync(source, { recursive: true, encoding: "utf8" })
    .filter((file) => /(?<!\.test)\.(ts|vue)$/.test(file))
    .flatMap((file) => readFileSync(source + file, "utf8").match(/(?<=\blinks\.)\w+/g) ?? []);
  for (const [name, link] of Object.entries(links) as [string, (about: unknown) => string][]) {
    // An empty array suits each kind of link: it spreads to no fields, and `photoWords` can join
    // it.
    expect(routes[link([]).split("?")[0]!]?.file, `links.${name}: its page`).toBeDefined();
    expect(taken, `links.${name}: who leads there`).toContain(name);
  }
});
