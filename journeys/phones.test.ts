/*
 * Starts the app through npm as a process of its own and times the way from that start to a scored
 * reading; a second test asks the browser whether the page can be installed. The timed test needs
 * two starts on one data folder: the first fills it, and only the second is measured, at the
 * address that the process prints.
 */
import { spawn, type ChildProcess } from "node:child_process";
import { once } from "node:events";
import { mkdtempSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { fileURLToPath } from "node:url";
import { chromium } from "@playwright/test";
import { expect } from "./learner.ts";
import { breathMs, test } from "./speaking.ts";

/** `npm start` as a teacher types it. Gives the address that it prints for phones. */
async function start(folder: string): Promise<{ npm: ChildProcess; address: string }> {
  const npm = spawn("npm", ["start"], {
    cwd: fileURLToPath(new URL("..", import.meta.url)),
    env: { ...process.env, PORT: "0", SECURE_PORT: "0", DATA_DIR: folder, TEST_SIGN_IN: "1", PLAIN_VOICE: "1" },
    stdio: ["ignore", "pipe", "inherit"],
  });
  let wrote = "";
  // Output comes in chunks that needn't end with a line, so the search runs over all that has been
  // gathered. If the output ends without an address, the loop ends too and the error shows what
  // was written.
  for await (const text of npm.stdout!) {
    wrote += String(text);
    const address = /Phones in the same network: (https:\S+)/.exec(wrote)?.[1];
    if (address) return { npm, address };
  }
  throw new Error(`no start: ${wrote}`);
}

test("from a later start to a scored reading on a phone takes less than a minute", async ({ speaker }) => {
  test.setTimeout(400_000);
  const folder = mkdtempSync(join(tmpdir(), "class-"));
  let { npm } = await start(folder); // the first start makes the database and the certificate
  try {
    npm.kill();
    // This is the exit of npm itself, not of what its start script runs, hence the pause before
    // the folder is used again.
    await once(npm, "exit");
    await new Promise((done) => setTimeout(done, 5000));
    const begin = Date.now();
    const later = await start(folder);
    // The cleanup below kills whatever this variable holds, so it must point to the running
    // process.
    npm = later.npm;
    const learner = await speaker({ says: "native-word-password", at: later.address });
    const screen = await learner.open("/pagesA/ipa_home/wordDetail/wordDetail?words=password");
    await screen.getByRole("button", { name: "录音", exact: true }).first().click();
    const panel = learner.page.getByRole("dialog", { name: "录音" });
    await panel.getByRole("button", { name: "录音", exact: true }).click();
    await learner.page.waitForTimeout(breathMs + 1200);
    await panel.getByRole("button", { name: "停止录音" }).click();
    await expect(panel.locator(".letters .good").first()).toBeVisible({ timeout: 60_000 });
    const seconds = (Date.now() - begin) / 1000;
    console.log(`from start to score: ${seconds.toFixed(0)} s`);
    // This limit covers start and reading together: 20 s for the one and 45 s for the other would
    // pass the wait above and still fail here at 65.
    expect(seconds).toBeLessThan(60);
  } finally {
    npm.kill();
    await new Promise((done) => setTimeout(done, 5000));
    rmSync(folder, { recursive: true, force: true });
  }
});

test("the app can be laid on the home screen", async ({ baseURL, launchOptions }) => {
  const profile = mkdtempSync(join(tmpdir(), "phone-"));
  // A profile on disk is needed, because Chromium reports a private window as a reason against
  // installing.
  const phone = await chromium.launchPersistentContext(profile, launchOptions);
  const page = await phone.newPage();
  await page.goto(baseURL!);
  const browser = await phone.newCDPSession(page);
  await expect(page.locator("[data-page]")).toBeVisible();
  expect(await browser.send("Page.getInstallabilityErrors")).toEqual({ installabilityErrors: [] });
  await phone.close();
  // The browser writes to its profile until it is closed, so the folder goes last.
  rmSync(profile, { recursive: true, force: true });
});
