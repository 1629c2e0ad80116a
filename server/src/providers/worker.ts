import { Worker } from "node:worker_threads";

type Answer<R> = { id: number; error?: string } & R;

/**
 * A thread that answers one request after the other. It starts with the first one, and never keeps the process alive.
 * When too many wait it refuses, so that a flood ends soon.
 */
export function openWorker<Request extends object, R extends object>(file: URL, mostWaiting: number) {
  let worker: Worker | undefined;
  let last = 0;
  const waiting = new Map<number, { resolve: (answer: Answer<R>) => void; reject: (error: Error) => void }>();

  function start() {
    const started = new Worker(new URL("./startThread.mjs", import.meta.url), { workerData: file.href });
    started.unref();
    started.on("message", (answer: Answer<R>) => {
      const asked = waiting.get(answer.id);
      waiting.delete(answer.id);
      if (!waiting.size) started.unref();
      if (answer.error) asked?.reject(new Error(answer.error));
      else asked?.resolve(answer);
    });
    started.on("error", (error) => end(error));
    started.on("exit", () => end(new Error("the thread has ended")));
    return started;
  }

  function end(error: Error) {
    worker = undefined;
    for (const { reject } of waiting.values()) reject(error);
    waiting.clear();
  }

  return {
    /** Ahead of the first request. */
    start: () => void (worker ??= start()),
    ask(request: Request): Promise<Answer<R>> {
      if (waiting.size >= mostWaiting) return Promise.reject(new TooBusy());
      worker ??= start();
      worker.ref();
      const id = ++last;
      const answer = new Promise<Answer<R>>((resolve, reject) => waiting.set(id, { resolve, reject }));
      worker.postMessage({ id, ...request });
      return answer;
    },
    stop: async () => {
      await worker?.terminate();
    },
  };
}

export class TooBusy extends Error {}
