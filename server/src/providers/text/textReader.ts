import { Refusal } from "../../http/refusal.ts";
import { openWorker, TookTooLong, TooBusy, type Asker } from "../worker.ts";
import { isPhoto } from "./photo.ts";

export type TextReader = {
  /** What stands in a photo, line by line. Refuses a photo in which there is no English. */
  linesIn(picture: Buffer, asker?: Asker): Promise<string[]>;
  stop(): Promise<void>;
};
export type PhotoText = { lines: string[]; isBroken?: undefined } | { isBroken: true };

/** The built-in recogniser. A page takes a second or two; one learner has one photo read at a time. */
export function openTextReader(longestMs = 10_000): TextReader {
  const reader = openWorker<{ picture: Uint8Array }, PhotoText>(new URL("./readThread.ts", import.meta.url), 20, {
    threads: 3,
    limitMs: longestMs,
    mostOfOne: 1,
  });
  return {
    async linesIn(picture, asker = {}) {
      if (!isPhoto(picture)) throw new Refusal("图片打不开，请换一张试试");
      const found = await reader.ask({ picture }, { ...asker, quick: true }).catch((error: Error) => {
        if (error instanceof TooBusy) throw new Refusal("识别的人有点多，请稍后再试");
        throw error instanceof TookTooLong ? new Refusal("图片太复杂，请靠近一点再拍") : error;
      });
      if (found.isBroken) throw new Refusal("图片打不开，请换一张试试");
      if (!found.lines.some((line) => /[A-Za-z]{2}/.test(line)))
        throw new Refusal("没有在图片里找到英文单词，换一张更清楚的试试");
      return found.lines;
    },
    stop: reader.stop,
  };
}
