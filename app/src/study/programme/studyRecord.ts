import { learnerKey } from "../../core/kept";
import { readStored, storedKeys, writeStored } from "../../platform/storage";

/** Something that she did, with which line of it and which word. */
export type MediaStudyEvent = {
  type:
    | "enter"
    | "seek-sentence"
    | "play-current-sentence"
    | `${"" | "un"}collect-${"sentence" | "word"}`
    | "mark-word-familiar"
    | "clear-word-familiarity";
  sentenceId?: number;
  word?: string;
};

/** What this phone knows of her study of one programme, whether or not the server has heard of it. */
export type MediaStudyRecord = {
  mediaId: string;
  updatedAt: number;
  /** Seconds. */
  lastPosition: number;
  currentSentenceId: number;
  /** Percent. */
  progress: number;
  durationSeconds: number;
  /** How long its page was open the last time. */
  studySeconds: number;
  /** The last ones, oldest first. */
  events: (MediaStudyEvent & { createdAt: number })[];
};
type Records = Record<string, Partial<MediaStudyRecord>>;

const shelf = () => learnerKey("media-study-records");
const mostEvents = 80;

export const readMediaStudyRecords = (): Records => readStored<Records>(shelf()) ?? {};
export const getMediaStudyRecord = (id: string) => readMediaStudyRecords()[id];

export function saveMediaStudyRecord(id: string, patch: Partial<MediaStudyRecord>) {
  const records = readMediaStudyRecords();
  const record = { ...records[id], ...patch, mediaId: id, updatedAt: Date.now() };
  // Records that can't be read aren't written over: they may be all that is left of weeks.
  const isUnreadable = readStored(shelf()) === undefined && storedKeys(shelf()).includes(shelf());
  if (!isUnreadable) writeStored(shelf(), { ...records, [id]: record });
  return record;
}

export function appendMediaStudyEvent(id: string, event: MediaStudyEvent) {
  const events = [...(getMediaStudyRecord(id)?.events ?? []), { ...event, createdAt: Date.now() }];
  return saveMediaStudyRecord(id, { events: events.slice(-mostEvents) });
}

export const mediaStudyProgressPercent = (durationSeconds: number, position: number) =>
  durationSeconds ? Math.min(100, Math.max(0, Math.round((100 * position) / durationSeconds))) : 0;

type Progress = { currentTime: number; currentSentenceId: number; studySeconds: number };
export const saveMediaStudyProgress = (
  { videoId, durationSecond }: { videoId: string; durationSecond: number },
  { currentTime, currentSentenceId, studySeconds }: Progress,
) =>
  saveMediaStudyRecord(videoId, {
    lastPosition: currentTime,
    currentSentenceId,
    studySeconds,
    durationSeconds: durationSecond,
    progress: mediaStudyProgressPercent(durationSecond, currentTime),
  });
