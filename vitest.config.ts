import { defineConfig } from "vitest/config";
import { BaseSequencer, type TestSpecification } from "vitest/node";
import { petContent } from "./app/petContent.ts";

// A busy machine is slow, not wrong.
const patience = {
  testTimeout: 1_200_000,
  hookTimeout: 300_000,
  expect: { poll: { timeout: 300_000 } },
};

/** What speaks and listens takes minutes, and begins first, beside all the others. */
class SpeechFirst extends BaseSequencer {
  override async sort(files: TestSpecification[]) {
    const speaks = ({ moduleId }: TestSpecification) => /\/providers\/(speech|hearing|voice)\//.test(moduleId);
    const sorted = await super.sort(files);
    return [...sorted.filter(speaks), ...sorted.filter((file) => !speaks(file))];
  }
}

/** Only the server's tests need a database, which takes longer to start than a plain test to run. */
export default defineConfig({
  test: {
    sequence: { sequencer: SpeechFirst },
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
