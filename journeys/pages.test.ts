import { expect, test } from "@playwright/test";

test("the app opens on the home", async ({ page }) => {
  await page.goto("/");
  await expect(page.locator('[data-page="pages/ipa_home/words/wordHome"]')).toContainText("Velmo单词");
});
