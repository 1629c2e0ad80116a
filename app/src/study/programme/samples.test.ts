/// <reference types="node" />
import { readFileSync } from "node:fs";
import { expect, test } from "vitest";
import { DEMO_MEDIA_CATALOGUE } from "./samples";

type Times = { seconds: number; lines: { english: string; start: number; end: number }[] };
const films = new URL("../../../../content/films/", import.meta.url);

test.each(DEMO_MEDIA_CATALOGUE.map((sample) => [sample.video.videoId, sample] as const))(
  "the sample %s says what its recording says, and when",
  (_, { video, sentences }) => {
    const file = video.mediaUrl.replace(/^\/films\/(.*)\..*$/, "$1.json");
    const { seconds, lines } = JSON.parse(readFileSync(new URL(file, films), "utf8")) as Times;
    const saidIn = (from: number, to: number) =>
      lines.filter(({ start, end }) => start > from - 0.05 && end < to + 0.05).map(({ english }) => english);
    expect(sentences.map(({ english }) => english)).toEqual(
      sentences.map(({ start, end }) => saidIn(start, end).join(" ")),
    );
    expect(Math.abs(video.durationSecond - seconds)).toBeLessThan(1);
  },
);
