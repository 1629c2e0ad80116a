import modelAddress from "./ink.bin?url";
import type { Guess } from "./spell";
import type { Answered, Asked } from "./worker";
// oxlint-disable-next-line import/default -- the build makes it: inline, so that it needs no network of its own
import Reader from "./worker?worker&inline";

/** The strokes in the order drawn; each point with its time in ms. Sizes are those of the surface, in px. */
export type InkRecognitionRequest = {
  strokes: readonly (readonly (readonly [x: number, y: number, time: number])[])[];
  width: number;
  height: number;
};
export type { Guess };

/** Why the model isn't there: this browser has no threads, no connection, too slow, or another failure. */
export type ModelFailure = "unavailable" | "network" | "timeout" | "download-failed";

const patienceMs = { download: 130_000, reading: 12_000 };

let reader: Worker | undefined;
const waiting = new Map<number, (guesses: Guess[]) => void>();
let asked = 0;

function begin(file: ArrayBuffer) {
  const begun = new Reader({ name: "handwriting" });
  begun.onmessage = ({ data }: MessageEvent<Answered>) => {
    waiting.get(data.id)?.(data.guesses);
    waiting.delete(data.id);
  };
  // A file that can't be read is no model: the next check fetches it again.
  begun.onerror = () => {
    reader = undefined;
    void shelf()?.then((place) => place.delete(modelAddress));
  };
  begun.postMessage(file, [file]);
  reader = begun;
}

/** What was fetched once stays on the phone. Without a safe connection a browser offers no such shelf. */
const shelf = () => globalThis.caches?.open("handwriting");
async function keep(file: Response) {
  const place = await shelf();
  if (!place) return;
  for (const old of await place.keys()) await place.delete(old);
  await place.put(modelAddress, file);
}

async function download(told: (share: number) => void) {
  const reply = await fetch(modelAddress, { signal: AbortSignal.timeout(patienceMs.download) });
  if (!reply.ok || !reply.body) throw new Error(`The handwriting model can't be had: ${reply.status}`);
  const size = Number(reply.headers.get("content-length"));
  const parts: Uint8Array<ArrayBuffer>[] = [];
  let loaded = 0;
  for (const stream = reply.body.getReader(); ;) {
    const { done, value } = await stream.read();
    if (done) break;
    parts.push(value);
    loaded += value.length;
    if (size) told(Math.min(1, loaded / size));
  }
  return new Blob(parts).arrayBuffer();
}

function failureOf(error: unknown): ModelFailure {
  const name = error instanceof Error ? error.name : "";
  if (name === "TimeoutError") return "timeout";
  return name === "TypeError" ? "network" : "download-failed";
}

/** Reads handwritten English on the phone itself. */
export const HandwritingPlugin = {
  /** Whether the model is on this phone. */
  async checkDigitalInkModelByJs(): Promise<"ready" | "missing" | ModelFailure> {
    if (reader) return "ready";
    if (!globalThis.Worker) return "unavailable";
    const kept = await shelf()
      ?.then((place) => place.match(modelAddress))
      .catch(() => undefined);
    if (!kept) return "missing";
    begin(await kept.arrayBuffer());
    return "ready";
  },

  /** Fetches the model; `told` hears how far it has come, from 0 to 1. */
  async prepareDigitalInkByJs(told: (share: number) => void): Promise<"ready" | ModelFailure> {
    try {
      const file = await download(told);
      await keep(new Response(file.slice(0))).catch((error) =>
        console.warn("The handwriting model can't be kept", error),
      );
      if (!reader) begin(file);
      return "ready";
    } catch (error) {
      console.warn(error);
      return failureOf(error);
    }
  },

  /** The likeliest readings, the best first. Fails when there is no answer in time. */
  recognizeDigitalInkByJs({ strokes }: InkRecognitionRequest): Promise<Guess[]> {
    const id = ++asked;
    return new Promise((resolve, reject) => {
      const patience = setTimeout(() => {
        waiting.delete(id);
        reject(new Error("Reading takes too long"));
      }, patienceMs.reading);
      waiting.set(id, (guesses) => {
        clearTimeout(patience);
        resolve(guesses);
      });
      const drawn = strokes.map((stroke) => stroke.map(([x, y]) => ({ x, y })));
      reader!.postMessage({ id, strokes: drawn } satisfies Asked);
    });
  },
};
