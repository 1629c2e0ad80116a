/*
 * Searches the source files for emoji and fails with a list of those that `signs.css` doesn't
 * name.
 */
import { readdirSync, readFileSync } from "node:fs";
import { fileURLToPath } from "node:url";
import { expect, test } from "vitest";

/**
 * The path ends in a slash, so file names can be appended directly.
 */
const source = fileURLToPath(new URL("..", import.meta.url));
const signs = readFileSync(`${source}ui/signs.css`, "utf8");

test("what the app says has none of the phone's emoji in it", () => {
  const foreign = readdirSync(source, { recursive: true, encoding: "utf8" })
    .filter((file) => /(?<!\.test)\.(ts|vue)$/.test(file))
    .flatMap((file) => {
      // Finds characters shown as emoji by default, and those made so by a following U+FE0F.
      const emoji = readFileSync(source + file, "utf8").match(/\p{Emoji_Presentation}|\p{Emoji}(?=\ufe0f)/gu) ?? [];
      // `toString(16)` gives small letters, so the stylesheet must write its code points that way.
      const missing = emoji.filter((sign) => !signs.includes(`U+${sign.codePointAt(0)!.toString(16)}`));
      return missing.map((sign) => `${sign} in ${file}: draw it in art/signs, and run scripts/signs.py`);
    });
  expect(foreign).toEqual([]);
});
