// A new thread knows no TypeScript until it is told.
import { register } from "tsx/esm/api";
import { workerData } from "node:worker_threads";

register();
await import(workerData);
