import { fileURLToPath } from "node:url";
import { Learner, test } from "./learner.ts";

test.use({ deviceScaleFactor: 2, viewport: { width: 375, height: 760 }, contextOptions: { reducedMotion: "reduce" } });

/** What the README shows, each as the learner with three weeks behind her finds it. */
const pictures = {
  home: "/pages/ipa_home/words/wordHome",
  word: "/pagesA/ipa_home/wordDetail/wordDetail?words=rainbow",
  film: "/pagesMedia/video/mediaStudy?id=cook-01",
  story: "/pagesDetective/video/themeCase?caseUid=night-train",
  duck: "/pages/pet/index",
};

for (const [name, address] of Object.entries(pictures))
  test(name, async ({ page }) => {
    const learner = new Learner(page, "13800000000");
    await learner.store("velmo.zoluPet.roomWelcome.seen", "seen");
    await learner.open(address);
    await page.waitForTimeout(3000); // a film has its first picture, and Zolu stands in his room
    if (await page.getByRole("dialog").isVisible()) await page.keyboard.press("Escape"); // a notice of the day
    const path = fileURLToPath(new URL(`../docs/pictures/${name}.jpg`, import.meta.url));
    await page.screenshot({ path, type: "jpeg", quality: 82 });
  });
