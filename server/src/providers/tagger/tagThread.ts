import { parentPort } from "node:worker_threads";
import { prepareTagger, tagSentence, type Token } from "@velmo/content";

// Before the first request begins, so that none is given up while the dictionary opens.
await prepareTagger();

parentPort!.on("message", async ({ id, sentences }: { id: number; sentences: string[] }) => {
  const answer = await tag(sentences).catch((error: Error) => ({ error: error.message }));
  parentPort!.postMessage({ id, ...answer });
});

async function tag(sentences: string[]) {
  const tokens: Token[][] = [];
  for (const sentence of sentences) tokens.push(await tagSentence(sentence));
  return { tokens };
}
