/*
 * Checks when a downward drag closes a sheet, and between which heights it can be sized.
 */
import { expect, test } from "vitest";
import { dragBounds, letsGo } from "./popupDrag";

// 50 px in 80 ms is 0.625 px per ms, above the 0.5 needed; 30 px isn't yet more than 30.
test.each([
  ["far, however slowly", 101, 5000, true],
  ["short and quick", 50, 80, true],
  ["short and slow", 50, 200, false],
  ["a twitch", 30, 10, false],
])("a sheet dragged down %s", (_, distance, ms, closes) => expect(letsGo(distance, ms)).toBe(closes));

// In the second row 900 is cut to the room of 300, then 400 to that maximum.
test.each([
  ["as a rule", 800, undefined, undefined, { min: 200, max: 640 }],
  ["never past what the keyboard leaves free", 300, 400, 900, { min: 300, max: 300 }],
])("how tall a sheet can be made: %s", (_, room, min, max, expected) =>
  expect(dragBounds(room, min, max)).toEqual(expected),
);
