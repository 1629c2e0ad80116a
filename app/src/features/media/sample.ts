import type { ProgramDetail, ProgramLine } from "@velmo/protocol";
import { listSavedSentences, removeSentence, saveSentence } from "../../core/calls/sentences";
import { noteMistake } from "../../core/mistakes";
import { hasToken } from "../../core/session";
import { getMediaStudyRecord } from "../../study/programme";

/** The server knows nothing of a sample: where she stopped is kept on this phone, and its lines in her sentence book. */
export async function openSample(id: string): Promise<ProgramDetail> {
  const { findDemoMediaItem } = await import("../../study/programme/samples");
  const sample = findDemoMediaItem(id);
  const known = getMediaStudyRecord(sample.video.videoId);
  sample.video.positionSecond = known?.lastPosition ?? 0;
  sample.video.progressPercent = known?.progress ?? 0;
  const kept = new Set((await savedCopies()).map(({ enContent }) => enContent));
  for (const line of sample.sentences) line.favoriteFlag = kept.has(line.english) ? 1 : 0;
  return sample;
}

/** Without a network it can still be watched. */
const savedCopies = async () => (hasToken() ? (await listSavedSentences({}).catch(noteMistake))?.sentences : []) ?? [];

export async function keepSampleLine({ english }: ProgramLine, isKept: boolean) {
  if (isKept) return saveSentence({ enContent: english });
  const copy = (await listSavedSentences({})).sentences.find(({ enContent }) => enContent === english);
  return copy && removeSentence({ id: copy.id });
}
