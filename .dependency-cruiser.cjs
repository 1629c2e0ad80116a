/** Which way the arrows run; docs/architecture.md says why. */
const only = (room, ...known) => ({
  name: `${room}-knows-only-${known.join("-") || "itself"}`,
  severity: "error",
  from: { path: `^${room}/` },
  to: {
    path: "^(app|server|content|rules|protocol|journeys|studio)/",
    pathNot: [room, ...known].map((name) => `^${name}/`),
  },
});
/**
 * Builds a rule for one folder of app/src from the folders it may not import. floor("core",
 * "study", "ui", "features") matches files under app/src/core/ and forbids targets under
 * "^app/src/((study|ui|features)/|routes\.ts)". The routes file is added to every such rule, so
 * floor("room", "features") forbids it too. Only the folders named in the call are closed: study
 * names features alone and may import ui, while ui names study and may not import it back. A
 * folder that joins the app has to be named in the calls of those below it. The names go into the
 * pattern unescaped.
 */
const floor = (name, ...above) => ({
  name: `${name}-looks-up`,
  comment: "what a lower floor needs from above is handed to it",
  severity: "error",
  from: { path: `^app/src/${name}/` },
  to: { path: `^app/src/((${above.join("|")})/|routes\\.ts)` },
});

// The rules go from whole rooms to single folders, and each forbids what it matches, so an import
// that no rule matches is allowed. A new top-level folder stays unnoticed until the list in `only`
// has it. Studio's third name is a path, which opens the app to it at room/scene and nowhere else.
// `$1` stands for the feature captured in `from`, so a feature may reach its own files but
// another's index.ts alone. As tsPreCompilationDeps counts type imports too, "circle" needs
// viaOnly: one type-only import in the ring is enough to let it pass.
module.exports = {
  forbidden: [
    only("app", "protocol", "rules"),
    only("server", "protocol", "rules", "content"),
    only("content", "rules"),
    only("studio", "server", "content", "app/src/room/scene"),
    only("protocol"),
    only("rules"),
    floor("platform", "core", "study", "ui", "features"),
    floor("core", "study", "ui", "features"),
    floor("study", "features"),
    floor("ui", "study", "features"),
    floor("room", "features"),
    {
      name: "room-stands-apart",
      comment: "the pet's room is a page of its own: the app speaks with it by protocol/src/petBridge.ts",
      severity: "error",
      from: { path: "^app/src/", pathNot: "^app/src/(room|parts)/" },
      to: { path: "^app/src/room/" },
    },
    {
      name: "loads-without-pages",
      comment:
        "the pet's room has no page stack, and loads and speaks like the app: core/ways and platform/sight hand it in",
      severity: "error",
      from: { path: "^app/src/(core/useLoad|ui/LoadArea|study/useVoice)\\." },
      to: { path: "^app/src/platform/pages/", reachable: true },
    },
    {
      name: "panels-know-no-scene",
      comment: "panels ask the picture by room/view.ts; it may be the plain one",
      severity: "error",
      from: { path: "^app/src/room/panels/" },
      to: { path: "^app/src/room/scene/" },
    },
    {
      name: "scene-knows-no-panel",
      comment: "the picture tells what was touched; whoever shows it decides what comes of that",
      severity: "error",
      from: { path: "^app/src/room/scene/" },
      to: { path: "^app/src/room/(panels|state|host)/" },
    },
    {
      name: "room-asks-its-tab",
      comment: "the room has no way to the server and no pages: requestHost of room/host",
      severity: "error",
      from: { path: "^app/src/room/" },
      to: { path: "^app/src/(core/(apiClient|calls|signedIn)|platform/pages/)" },
    },
    {
      name: "areas-both-ways",
      comment: "server/src/areas.ts has their order",
      severity: "error",
      scope: "folder",
      from: { path: "^server/src/areas/[^/]+$" },
      to: { circular: true },
    },
    {
      name: "calls-stand-on-top",
      comment: "only the server's calls may know every area",
      severity: "error",
      from: { path: "^server/src/(areas|http|database|providers)/" },
      to: { path: "^server/src/calls/" },
    },
    {
      name: "ground-knows-no-area",
      comment: "what http, database and providers need from an area is handed to them",
      severity: "error",
      from: { path: "^server/src/(http|database|providers)/" },
      to: { path: "^server/src/areas/" },
    },
    {
      name: "feature-by-the-front-door",
      comment: "import from the other feature's index.ts",
      severity: "error",
      from: { path: "^app/src/features/([^/]+)/" },
      to: { path: "^app/src/features/", pathNot: ["^app/src/features/$1/", "^app/src/features/[^/]+/index\\.ts$"] },
    },
    {
      name: "calls-have-one-home",
      comment: "name the call in core/calls, in the file of its area",
      severity: "error",
      from: { path: "^app/src/", pathNot: "^app/src/core/calls/" },
      to: { path: "^app/src/core/calls/callTo" },
    },
    {
      name: "features-both-ways",
      severity: "error",
      scope: "folder",
      from: { path: "^app/src/features/[^/]+$" },
      to: { circular: true },
    },
    {
      name: "circle",
      severity: "error",
      from: { pathNot: "^app/src/features" },
      to: { circular: true, viaOnly: { dependencyTypesNot: ["type-only"] } },
    },
  ],
  options: {
    doNotFollow: { path: "node_modules" },
    exclude: { path: "\\.test\\.ts$|/dist/|/built/" },
    tsPreCompilationDeps: true,
    tsConfig: { fileName: "tsconfig.base.json" },
    enhancedResolveOptions: {
      extensions: [".ts", ".vue", ".js", ".mjs", ".json"],
      exportsFields: ["exports"],
      conditionNames: ["import", "require", "node", "default"],
    },
  },
};
