import { spawn } from "node:child_process";
import { once } from "node:events";
import { mkdir, readFile, writeFile } from "node:fs/promises";
import { join } from "node:path";
import type { Browser, BrowserContextOptions } from "@playwright/test";
import { Learner } from "./learner.ts";

/**
 * A learner whose days pass when the journey says so. She has a second server on the journeys' own data, so that nobody
 * else's day is touched.
 */
export async function withClock(
  browser: Browser,
  folder: string,
  live: (learner: Learner, time: { nextMorning: () => Promise<void>; said: () => string }) => Promise<void>,
  options?: BrowserContextOptions,
) {
  const clock = join(folder, "clock");
  await mkdir(folder, { recursive: true });
  await writeFile(clock, "0");
  const cluster = new URL("../test-results/data/database/cluster/", import.meta.url);
  const [password, running] = await Promise.all(
    ["password", "postmaster.pid"].map((file) => readFile(new URL(file, cluster), "utf8")),
  );
  const server = spawn(process.execPath, ["../server/dist/main.js"], {
    env: {
      ...process.env,
      PORT: "0",
      TEST_SIGN_IN: "1",
      PLAIN_VOICE: "1",
      CLOCK_FILE: clock,
      DATABASE_URL: `postgres://velmo:${password}@127.0.0.1:${running!.split("\n")[3]}/postgres`,
    },
    stdio: ["ignore", "pipe", "inherit"],
  });
  let said = "";
  server.stdout.on("data", (text) => (said += String(text)));
  await once(server.stdout, "data");
  const context = await browser.newContext({
    baseURL: /http:\S+/.exec(said)![0],
    viewport: { width: 375, height: 812 },
    ...options,
  });
  let days = 0;
  try {
    await live(new Learner(await context.newPage()), {
      nextMorning: () => writeFile(clock, String(++days * 24 * 60 * 60 * 1000)),
      said: () => said,
    });
  } finally {
    await context.close();
    server.kill();
    await once(server, "exit");
  }
}
