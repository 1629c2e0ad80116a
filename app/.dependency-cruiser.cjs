// Limits imports for a check whose paths start at the app's folder, hence "^src/" and "^../":
// features meet through index.ts and without circles between their folders, core imports neither
// features nor ui, and nothing reaches server or content.
module.exports = {
  forbidden: [
    { name: "features-both-ways", severity: "error", scope: "folder", from: { path: "^src/features/[^/]+$" }, to: { circular: true } },
    { name: "core-up", severity: "error", from: { path: "^src/core" }, to: { path: "^src/(features|ui)" } },
    {
      name: "through-index",
      severity: "error",
      from: { path: "^src/features/([^/]+)/" },
      to: { path: "^src/features/([^/]+)/", pathNot: ["^src/features/$1/", "^src/features/[^/]+/index\\.ts$"] },
    },
    { name: "app-server", severity: "error", from: { path: "^src/" }, to: { path: "^../(server|content)/" } },
  ],
  options: {
    doNotFollow: { path: "node_modules" },
    tsPreCompilationDeps: true,
    tsConfig: { fileName: "tsconfig.json" },
    enhancedResolveOptions: { extensions: [".ts", ".vue", ".js"] },
  },
};
