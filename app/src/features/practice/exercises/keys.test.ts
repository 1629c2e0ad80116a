/*
 * Checks which consonant keys are offered and how a key press becomes a letter, a deletion or an
 * arrow, also on phones that don't name the key.
 */
import { expect, test } from "vitest";
import { consonantKeys, normalizeKeyboardKey } from "./keys";

test.each([
  ["own letters in their order", 1, ["d", "b"], "db"],
  ["a look-alike comes along", 2, ["b", "d"], "bdp"],
  ["none when all look-alikes are there", 2, ["b", "p"], "bp"],
  ["none for letters without one", 2, ["c", "h"], "ch"],
])("%s", (_, kind, letters, keys) => {
  // Kind 2 shuffles, so its keys are sorted before they are compared. Kind 1 has to keep the order
  // given.
  const shown = consonantKeys(letters, kind);
  expect((kind === 2 ? shown.sort() : shown).join("")).toBe(keys);
});

test.each([
  [{ key: "X" }, "x"],
  [{ key: "Del" }, "Backspace"],
  [{ key: "ArrowLeft" }, "ArrowLeft"],
  [{ key: "é" }, undefined],
  [{ key: "Enter", code: "KeyQ", keyCode: 81 }, undefined],
  [{ key: "Unidentified", code: "KeyQ" }, "q"],
  [{ key: "", keyCode: 65 }, "a"],
  [{ key: "Unidentified", keyCode: 8 }, "Backspace"],
  [{ key: "Unidentified", keyCode: 229 }, undefined],
])("the key %j types %s", (press, typed) =>
  expect(normalizeKeyboardKey({ code: "", keyCode: 0, ...press })).toBe(typed),
);
