/*
 * Checks where titles may be broken: phrases are joined with a bar, so an expected string shows
 * its cuts.
 */
import { expect, test } from "vitest";
import { phrasesOf } from "./phrases";

test.each([
  ["米娅和大名鼎鼎的鼻子", "米娅和|大名鼎鼎的鼻子"],
  ["请小丑管交通的城市", "请小丑管|交通的城市"],
  ["三只小鸭，先打扫房间", "三只小鸭，|先打扫房间"],
  ["我们读了《城市的灯》", "我们|读了《城市的灯》"],
  ["谁拿走了左脚的鞋？", "谁拿走了|左脚的鞋？"],
  ["分级阅读·入门", "分级|阅读·|入门"],
  ["A Cake for Somebody", "A Cake for Somebody"],
])("%s", (title, parted) => expect(phrasesOf(title).join("|")).toBe(parted));
