// A new thread knows no TypeScript until it is told.
import { register } from "tsx/esm/api";
import { parentPort, workerData } from "node:worker_threads";

register();
await import(workerData);
parentPort.postMessage({ id: 0 }); // ready
