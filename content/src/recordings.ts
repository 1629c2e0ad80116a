import { existsSync, readFileSync, statSync } from "node:fs";
import { contentFolder } from "./manuscript.ts";

/** Here lie chapters that were recorded as a whole, `CHAPTER-EDITION.m4a`, and in `.json` when each word is heard. */
export const chapterRecordingsFolder = `${contentFolder}chapters/recordings/`;

/** Times are seconds from the beginning of the recording. */
export type ChapterRecording = {
  seconds: number;
  lines: { text: string; start: number; end: number; words: [at: number, start: number][] }[];
};

/** A recording with the sentences that still are as they were read. */
export type ChapterTrack = {
  edition: string;
  title: string;
  /** Its address changes with it. */
  file: string;
  seconds: number;
  spans: ({ sentence: string } & Omit<ChapterRecording["lines"][number], "text">)[];
};

/** Who listens should know that nobody stood at a microphone. */
export const editions = {
  uk: "英音朗读版（合成语音）",
  us: "美音朗读版（合成语音）",
};

export const tracksOf = (chapter: string, sentences: { id: string; en: string }[]): ChapterTrack[] =>
  Object.entries(editions).flatMap(([edition, title]) => {
    const name = `${chapterRecordingsFolder}${chapter}-${edition}`;
    if (![".json", ".m4a"].every((ending) => existsSync(name + ending))) return [];
    const { seconds, lines } = JSON.parse(readFileSync(`${name}.json`, "utf8")) as ChapterRecording;
    const file = `${chapter}-${edition}.m4a?v=${statSync(`${name}.m4a`).size.toString(36)}`;
    let read = 0;
    const spans = sentences.flatMap(({ id, en }) => {
      const place = lines.findIndex(({ text }, at) => at >= read && text === en);
      if (place < 0) return [];
      read = place + 1;
      const { text: _, ...times } = lines[place]!;
      return { sentence: id, ...times };
    });
    return { edition, title, file, seconds, spans };
  });
