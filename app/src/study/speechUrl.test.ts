/*
 * Checks the address that a text gets for each accent, and the wording of a meaning that reaches
 * the mocked request for Chinese speech.
 */
import { expect, test, vi } from "vitest";
import { createSpeechUrl, getChineseSpeechUrl } from "./speechUrl";

const askSpeechUrl = vi.hoisted(() => vi.fn());
vi.mock("../core/calls/speech", () => ({ askSpeechUrl }));

// Type 0 falls back to 1, and 3 leaves the text as it stands, with its capital and "%".
test.each([
  ["Do sth. for sb.", 2, "/pronounce/base?word=do something for somebody&type=2"],
  ["AT&T", 0, "/pronounce/base?word=at and t&type=1"],
  ["Is it 5%?", 3, "/ability/sentenceVoice?sentence=Is it 5%?"],
])("%s, accent %i", (text, type, url) => expect(decodeURIComponent(createSpeechUrl(text, type))).toBe(url));

// "xyz." is no known label and is dropped, while ".abc" has no letters before its full stop and
// stays whole.
test.each([
  ["n.书", "名词,书"],
  ["xyz.abc", "abc"],
  [".abc", ".abc"],
  ["这里是3.5元。对吗？", "这里是3.5元。对吗？"],
  ["Do not add pepper. 这就是证据。", "Do not add pepper. 这就是证据。"],
  ["书", "书"],
])("%s is spoken as %s", async (meaning, q) => {
  await getChineseSpeechUrl(meaning);
  expect(askSpeechUrl).toHaveBeenLastCalledWith(expect.objectContaining({ q }));
});
