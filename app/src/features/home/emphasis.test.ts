/*
 * Puts the parts together again with brackets round the hits, which shows the cuts and that no
 * letter was lost.
 */
import { expect, test } from "vitest";
import { emphasised } from "./emphasis";

test.each([
  ["Banana", "an", "B[an][an]a"],
  ["C++ (a+b)", "+", "C[+][+] (a[+]b)"],
  ["May", "MAY", "[May]"],
  ["ship", " ", "ship"],
  ["ship", "x", "ship"],
])("%s with %s", (text, searched, shown) => {
  expect(
    emphasised(text, searched)
      .map((part) => (part.isHit ? `[${part.text}]` : part.text))
      .join(""),
  ).toBe(shown);
});
