import { expect, test } from "vitest";
import { allowedAddress } from "./webAddress";

test.each([
  ["/terms/privacy.html", "http://app.test/terms/privacy.html"],
  ["https://help.test/faq?x=1", "https://help.test/faq?x=1"],
  ["http://help.test/faq", undefined],
  ["https://help.test.evil.test/", undefined],
  ["https://help.test@evil.test/", undefined],
  ["//evil.test/", undefined],
  ["javascript:alert(1)", undefined],
  ["data:text/html,x", undefined],
  ["", undefined],
])("%s", (url, shown) => expect(allowedAddress(url, "http://app.test", ["help.test"])).toBe(shown));
