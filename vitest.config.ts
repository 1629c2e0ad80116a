import { defineConfig } from "vitest/config";

export default defineConfig({
  test: {
    include: ["{app,server,protocol,rules,content}/src/**/*.test.ts", "studio/film/*.test.ts"],
    globalSetup: "server/src/testCluster.ts",
    // A busy machine is slow, not wrong.
    testTimeout: 300_000,
    hookTimeout: 120_000,
  },
});
