import { expect, test } from "vitest";
import { seriesTitle } from "./seriesTitle";

test.each([
  ["3. Little Readers (epub+mp3) 12本epub合集", "Little Readers"],
  ["12、Night Owls（AR 2.5）", "Night Owls"],
  ["Lamp Street (for two)", "Lamp Street (for two)"],
  ["7 Wishes", "7 Wishes"],
  [undefined, ""],
])("%s stands on the shelf as %s", (title, shown) => expect(seriesTitle(title)).toBe(shown));
