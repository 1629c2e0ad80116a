import { expect, test } from "vitest";
import { testBrowser } from "../../core/testBrowser";

testBrowser(() => null);
const { appendMediaStudyEvent, getMediaStudyRecord, saveMediaStudyProgress } = await import("./studyRecord");
const film = { videoId: "cook-01", durationSecond: 70 };
const stop = (currentTime: number) =>
  saveMediaStudyProgress(film, { currentTime, currentSentenceId: 3, studySeconds: 9 });

test("where she stopped and what she did last are kept side by side", () => {
  appendMediaStudyEvent("flat-01", { type: "enter" });
  for (let sentenceId = 1; sentenceId <= 81; sentenceId++)
    appendMediaStudyEvent(film.videoId, { type: "seek-sentence", sentenceId });
  stop(35);
  const { events, ...rest } = getMediaStudyRecord(film.videoId)!;
  expect(rest).toMatchObject({ mediaId: "cook-01", lastPosition: 35, progress: 50, studySeconds: 9 });
  expect([events!.length, events![0]!.sentenceId, events!.at(-1)!.sentenceId]).toEqual([80, 2, 81]);
  expect(stop(99).progress).toBe(100);
  expect(getMediaStudyRecord("flat-01")!.events).toHaveLength(1);
});

test("records that can't be read aren't written over", () => {
  const [key] = Object.keys(localStorage).filter((name) => name.startsWith("media-study-records"));
  localStorage.setItem(key!, '{"cook-01":{"lastPos');
  stop(12);
  expect(localStorage.getItem(key!)).toBe('{"cook-01":{"lastPos');
});
