// npm run dev: an open page takes over each change of the app at once, and the server restarts when its own code changes.
import { spawn } from "node:child_process";
import { once } from "node:events";
import { createRequire } from "node:module";
import { createServer as listenOnce } from "node:net";
import { setTimeout as wait } from "node:timers/promises";
import { fileURLToPath, pathToFileURL } from "node:url";

const root = fileURLToPath(new URL("..", import.meta.url));
const inApp = createRequire(new URL("../app/package.json", import.meta.url));
const { createServer } = await import(pathToFileURL(inApp.resolve("vite")).href);

async function freePort() {
  const listener = listenOnce().listen(0, "127.0.0.1");
  await once(listener, "listening");
  const { port } = listener.address();
  await new Promise((closed) => listener.close(closed));
  return port;
}

const port = Number(process.env.PORT || 8080);
process.env.SERVER_PORT = String(await freePort()); // app/vite.config.ts passes on what isn't the app's
const app = await createServer({ root: `${root}app`, server: { port, strictPort: true, host: true } });
try {
  await app.listen();
} catch (error) {
  console.error(`${error.message}. Choose another by PORT.`);
  process.exit(1);
}

const tsx = createRequire(import.meta.url).resolve("tsx/cli");
const server = spawn(process.execPath, [tsx, "watch", "--clear-screen=false", "server/src/main.ts"], {
  cwd: root,
  stdio: "inherit",
  env: { ...process.env, PORT: process.env.SERVER_PORT },
});
let ending;
function end(status) {
  ending ??= (async () => {
    if (server.exitCode === null && server.signalCode === null) {
      server.kill("SIGTERM");
      await once(server, "exit");
    }
    await app.close();
    process.exit(status);
  })();
}
process.on("SIGINT", () => end(0));
process.on("SIGTERM", () => end(0));
for (const failure of ["uncaughtException", "unhandledRejection"])
  process.on(failure, (error) => {
    console.error(error);
    end(1);
  });
server.once("exit", (status) => end(status ?? 1));

// Last, below the address that the server prints of itself.
const answers = () =>
  fetch(`http://127.0.0.1:${process.env.SERVER_PORT}`).then(
    () => true,
    () => false,
  );
while (!(await answers())) await wait(300);
console.log(`Velmo单词, while you work on it: http://localhost:${port}`);
