import { expect, test } from "vitest";
import { testBrowser } from "../../core/testBrowser";

testBrowser(() => undefined);
const { takeEntry } = await import("./entry");

test("a list's words are taken once", () => {
  localStorage.setItem("socratic-entry-1", '{"words":["apple"," apple ","3d",7],"unit":"Unit 1"}');
  const query = { contextKey: "socratic-entry-1", bookId: "3", unitName: "Unit 1" };
  expect(takeEntry(query)).toMatchObject({ label: "Unit 1", words: ["apple"] });
  // After a reload they are asked for again.
  expect(takeEntry(query)).toEqual({ label: "Unit 1", words: [], unit: { bookId: "3", unitName: "Unit 1" } });
  expect(takeEntry({})).toBeUndefined();
});

test("a link can't read or delete what isn't the tutor's", () => {
  localStorage.setItem("kToken.token", '{"words":["secret"]}');
  expect(takeEntry({ contextKey: "kToken.token" })).toEqual({ label: "当前单元", words: [] });
  expect(localStorage.getItem("kToken.token")).not.toBeNull();
});
