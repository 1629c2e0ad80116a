/*
 * Throws eight errors at `reportMistake` within one page and looks at which of them reach the
 * server and what they carry.
 */
import { expect, test } from "vitest";
import { ok, testBrowser } from "./testBrowser";

test("a mistake is reported once a day, and five at most, without what stands behind the page's address", async () => {
  const { sent } = testBrowser(() => ok());
  Object.assign(location, { origin: "http://app", hash: "#/pages/word?word=secret" });
  const { reportMistake } = await import("./reportMistake");
  // The second "a" is dropped as a repeat and uses up no place, so "e" is the fifth, and "f" and
  // "g" find the day full.
  for (const name of ["a", "a", "b", "c", "d", "e", "f", "g"]) await reportMistake(new Error(`${name} is undefined`));
  expect(sent.map(({ body }) => body.message)).toEqual(["a", "b", "c", "d", "e"].map((name) => `${name} is undefined`));
  expect(sent[0]!.body).toMatchObject({ page: "/pages/word", at: expect.stringMatching(/reportMistake\.test/) });
});
