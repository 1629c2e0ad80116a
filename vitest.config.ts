import { defineConfig } from "vitest/config";

export default defineConfig({
  test: { include: ["{app,server,protocol,rules,content}/src/**/*.test.ts"], globalSetup: "server/src/database/testCluster.ts", testTimeout: 120_000 },
});
