import { Agent, request } from "node:http";

const agent = new Agent({ keepAlive: true, maxSockets: 128 });

/** One call over HTTP, on this machine only. Gives the milliseconds until the whole reply was there. */
export function ask(port: number, token: string, path: string, body: object) {
  const text = JSON.stringify(body);
  const begin = performance.now();
  return new Promise<number>((answered, failed) => {
    const call = request(
      {
        agent,
        host: "127.0.0.1",
        port,
        path,
        method: "POST",
        headers: { "content-type": "application/json", "content-length": Buffer.byteLength(text), kqkey: token },
      },
      (reply) => {
        let received = "";
        reply.setEncoding("utf8").on("data", (part) => (received += part));
        reply.on("end", () => {
          if (received.startsWith('{"status":1001')) answered(performance.now() - begin);
          else failed(new Error(`${path}: ${received.slice(0, 200)}`));
        });
      },
    );
    call.on("error", failed).end(text);
  });
}

export type Times = { perSecond: number; median: number; p99: number };

function timesOf(each: number[], totalMs: number): Times {
  const sorted = each.toSorted((a, b) => a - b);
  const at = (share: number) => sorted[Math.min(sorted.length - 1, Math.floor(sorted.length * share))]!;
  return { perSecond: (each.length / totalMs) * 1000, median: at(0.5), p99: at(0.99) };
}

/** So many learners at once, each asking again as soon as she has her answer. */
export async function together(
  learners: number,
  seconds: number,
  work: (learner: number) => Promise<unknown>,
): Promise<Times> {
  const each: number[] = [];
  const begin = performance.now();
  const end = begin + seconds * 1000;
  await Promise.all(
    Array.from({ length: learners }, async (_, learner) => {
      while (performance.now() < end) {
        const start = performance.now();
        await work(learner);
        each.push(performance.now() - start);
      }
    }),
  );
  return timesOf(each, performance.now() - begin);
}

/** So many calls a second, whether or not the earlier ones are answered: a slow reply can't hide those behind it. */
export async function steadily(
  learners: number,
  perSecond: number,
  seconds: number,
  work: (learner: number) => Promise<unknown>,
): Promise<Times> {
  const each: number[] = [];
  const running: Promise<void>[] = [];
  const begin = performance.now();
  for (let count = 0; count < perSecond * seconds; count++) {
    const due = begin + (count / perSecond) * 1000;
    while (performance.now() < due) await new Promise((soon) => setImmediate(soon));
    running.push(work(count % learners).then(() => void each.push(performance.now() - due)));
  }
  await Promise.all(running);
  return timesOf(each, performance.now() - begin);
}

/** How much longer the second takes than the first. They take turns, so that whatever else the machine does meets both. */
export async function inTurns(seconds: number, first: () => Promise<number>, second: () => Promise<number>) {
  const times: [number[], number[]] = [[], []];
  const end = performance.now() + seconds * 1000;
  while (performance.now() < end) {
    times[0].push(await first());
    times[1].push(await second());
  }
  return timesOf(times[1], 1).median / timesOf(times[0], 1).median;
}
