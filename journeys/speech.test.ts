import type { Locator } from "@playwright/test";
import { expect, type Learner } from "./learner.ts";
import { test } from "./speaking.ts";

const wordPage = (word: string) => `/pagesA/ipa_home/wordDetail/wordDetail?words=${word}`;
const panel = (learner: Learner) => learner.page.getByRole("dialog", { name: "录音" });
const record = (place: Locator) => place.getByRole("button", { name: "录音", exact: true });
const stop = (place: Locator) => place.getByRole("button", { name: "停止录音" });

test("a word read aloud shows which sounds were right, and can be heard again", async ({ speaker }) => {
  const learner = await speaker({ says: "native-word-password" });
  const screen = await learner.open(wordPage("password"));
  await record(screen).first().click();
  await record(panel(learner)).click();
  await expect(stop(panel(learner))).toBeVisible();
  await learner.page.waitForTimeout(1700); // she speaks
  await stop(panel(learner)).click();

  await expect(panel(learner).locator(".letters .good").first()).toBeVisible();
  await expect(panel(learner).locator(".letters")).toHaveText("password");
  await expect(panel(learner).getByRole("button", { name: "播放我的录音" })).toBeVisible();
});
