import { availableParallelism } from "node:os";
import { defineConfig } from "@playwright/test";

const port = process.env.JOURNEY_PORT ?? "18080";

export default defineConfig({
  testDir: ".",
  // Journeys mostly wait, for sounds, pauses and each other.
  workers: Math.max(4, Math.round(availableParallelism() * 0.75)),
  fullyParallel: true,
  // A busy machine is slow, not wrong.
  timeout: 120_000,
  expect: { timeout: 15_000 },
  // A journey that only passes the second time is reported as flaky.
  retries: 1,
  reporter: [["list"]],
  use: {
    baseURL: `http://127.0.0.1:${port}`,
    viewport: { width: 375, height: 812 },
    locale: "zh-CN",
    // What the phone keeps would answer in the place of what a journey lays on the road; its own journeys allow it.
    serviceWorkers: "block",
    launchOptions: { executablePath: process.env.CHROMIUM ?? "/usr/bin/chromium" },
  },
  webServer: {
    command:
      "rm -rf ../test-results/data && mkdir -p ../test-results && exec node --enable-source-maps ../server/dist/main.js > ../test-results/server.log",
    env: {
      PORT: port,
      DATA_DIR: "../test-results/data",
      TEST_SIGN_IN: "1",
      // Six learners at once ask for more sentences than an old processor can say like a person.
      PLAIN_VOICE: "1",
      LOGIN_CODES_PER_ADDRESS: "10000",
    },
    url: `http://127.0.0.1:${port}`,
    reuseExistingServer: false,
    gracefulShutdown: { signal: "SIGTERM", timeout: 10_000 },
    timeout: 600_000, // the first start takes over all the content
  },
});
