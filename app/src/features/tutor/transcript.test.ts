import { expect, test } from "vitest";
import { repairTranscript } from "./transcript";

test.each([
  ["Chinese whose bytes were read one by one", "\u00e5\u00a5\u00bd", "好"],
  ["the same on a Windows machine", "æœ‹å\u008f‹", "朋友"],
  ["with a sign of Windows in it", "ä½ å¥½ï¼ŒGronu".replace("½ ", "½\u00a0"), "你好，Gronu"],
  ["French stays French", "a café", "a café"],
  ["curly quotes stay", "“flour” – 面粉", "“flour” – 面粉"],
  ["what is lost for good is refused", "你\ufffd", undefined],
])("%s", (_, heard, text) => expect(repairTranscript(heard)).toBe(text));
