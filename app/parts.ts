import { fileURLToPath } from "node:url";
import { build, preview } from "vite";

const path = (relative: string) => fileURLToPath(new URL(relative, import.meta.url));

/** Builds parts.html and serves it on a free port, for the journeys that play with the parts themselves. */
export async function serveParts() {
  const root = path(".");
  const outDir = path(`../test-results/parts-${process.pid}`);
  await build({
    root,
    logLevel: "error",
    build: { outDir, emptyOutDir: true, rolldownOptions: { input: path("parts.html") } },
  });
  const server = await preview({
    root,
    logLevel: "error",
    build: { outDir },
    preview: { port: 0, host: "127.0.0.1", open: false },
  });
  return { address: `${server.resolvedUrls!.local[0]}parts.html`, close: () => server.close() };
}
