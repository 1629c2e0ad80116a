import type { Token } from "@velmo/content";
import { Refusal } from "../../http/refusal.ts";
import { openWorker, TooBusy } from "../worker.ts";

export type Tagger = {
  /** The words of each sentence with their base forms and grammar. */
  tokensOf(sentences: string[]): Promise<Token[][]>;
};

/** It knows the whole dictionary and reads sixty sentences in a third of a second: too much for the thread that answers. */
export function openTagger() {
  const thread = openWorker<{ sentences: string[] }, { tokens: Token[][] }>(
    new URL("./tagThread.ts", import.meta.url),
    50,
  );
  return {
    /** For whoever is about to need it. */
    prepare: thread.start,
    /** Those who ask take turns. */
    forAsker: (from: string): Tagger => ({
      async tokensOf(sentences) {
        if (!sentences.length) return [];
        const { tokens } = await thread.ask({ sentences }, { from }).catch((error: Error) => {
          throw error instanceof TooBusy ? new Refusal("导入的人有点多，请稍后再试") : error;
        });
        return tokens;
      },
    }),
    stop: thread.stop,
  };
}
