/** For another process of ours: it reads the sources, also where this one was built and knows no TypeScript. */
export const helperFlags = () => [
  ...(process.execArgv.includes("--import") ? [] : ["--import", import.meta.resolve("tsx")]),
  ...process.execArgv,
  // Most of what a build makes is soon thrown away: with room for it, a fifth of the time is saved.
  "--max-semi-space-size=64",
];
