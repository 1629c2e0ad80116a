// npm run dev: an open page takes over each change of the app at once, and the server restarts when its own code changes.
import { spawn } from "node:child_process";
import { createRequire } from "node:module";
import { fileURLToPath, pathToFileURL } from "node:url";

const root = fileURLToPath(new URL("..", import.meta.url));
const inApp = createRequire(new URL("../app/package.json", import.meta.url));
const { createServer } = await import(pathToFileURL(inApp.resolve("vite")).href);

const port = Number(process.env.PORT ?? 8080);
const serverPort = port + 1;
const tsx = createRequire(import.meta.url).resolve("tsx/cli");
const server = spawn(process.execPath, [tsx, "watch", "--clear-screen=false", "server/src/main.ts"], {
  cwd: root,
  stdio: "inherit",
  env: { ...process.env, PORT: String(serverPort) },
});

// What isn't the app's own code comes from the server: calls, sounds, pictures, documents.
const proxy = Object.fromEntries(
  ["/kq", "/test", "/resource", "/zuzozaz"].map((path) => [path, `http://127.0.0.1:${serverPort}`]),
);
const app = await createServer({
  root: fileURLToPath(new URL("../app", import.meta.url)),
  server: { port, strictPort: true, host: true, proxy },
});
await app.listen();
console.log(`Velmo单词, while you work on it: http://localhost:${port}`);

async function end() {
  if (server.exitCode === null) {
    server.kill("SIGTERM");
    await new Promise((ended) => server.once("exit", ended));
  }
  await app.close();
  process.exit(0);
}
process.once("SIGINT", end);
process.once("SIGTERM", end);
