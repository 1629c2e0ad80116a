import { defineConfig } from "vitest/config";
import { petContent } from "./app/petContent.ts";

// A busy machine is slow, not wrong.
const patience = { testTimeout: 300_000, hookTimeout: 120_000 };

/** Only the server's tests need a database, which takes longer to start than a plain test to run. */
export default defineConfig({
  test: {
    projects: [
      {
        plugins: [petContent()],
        test: {
          name: "plain",
          include: ["{app,protocol,rules,content}/src/**/*.test.ts", "studio/**/*.test.ts"],
          ...patience,
        },
      },
      {
        test: {
          name: "server",
          include: ["server/src/**/*.test.ts"],
          globalSetup: "server/src/testCluster.ts",
          ...patience,
        },
      },
    ],
  },
});
