import { expect, test } from "vitest";
import { formsOf } from "./formsOf";

test.each([
  ["stop", "stops stopped stopping"],
  ["carry", "carries carried carrying"],
  ["like", "likes liked liking"],
  ["watch", "watches watched watching"],
  ["play", "plays played playing"],
  ["rain", "rains rained raining"],
])("%s is found as %s", (word, forms) => expect(formsOf(word).join(" ")).toBe(`${word} ${forms}`));
