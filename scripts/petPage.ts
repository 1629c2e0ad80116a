import { chromium, type BrowserContextOptions, type Page } from "@playwright/test";
import { serveParts } from "../app/parts.ts";

/**
 * Zolu among the app's parts, in a browser that draws without a graphics card: `openStudio` and `openScene` are there.
 * `prepare` is what the page needs before it is opened.
 */
export async function openPetPage(options?: BrowserContextOptions, prepare?: (page: Page) => Promise<void>) {
  const parts = await serveParts();
  const browser = await chromium.launch({
    executablePath: process.env.CHROMIUM ?? "/usr/bin/chromium",
    args: ["--use-angle=swiftshader", "--enable-unsafe-swiftshader", "--no-sandbox"],
  });
  const page = await browser.newPage(options);
  page.on("pageerror", (error) => console.error(error.message));
  // What runs these scripts gives every function its name by a helper, which the page doesn't know.
  await page.addInitScript("globalThis.__name = (named) => named");
  await prepare?.(page);
  await page.goto(`${parts.address}?bare#/zolu`);
  async function close() {
    await browser.close();
    await parts.close();
  }
  return { browser, page, close };
}
