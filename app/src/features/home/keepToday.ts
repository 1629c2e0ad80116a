import type { WordRow } from "@velmo/protocol";
import { getTodaysReviews, getTodayStudyList } from "../../core/calls/study";
import { getWordDetailV2, getWordDetailWithExamples, isWordKept } from "../../core/calls/words";
import { useAppSettingStore } from "../../core/appSetting";
import { keepFiles } from "../../platform/offline";
import { recordingOf } from "../../study/accent";
import { createSpeechUrl } from "../../study/speechUrl";

const most = 60;

/**
 * Today's words for a time without a network: their lists, each one's question, its page with its pictures, and how it
 * sounds. One after another, so that whatever she does meanwhile goes first. What the phone has already isn't asked again.
 */
export async function keepToday(bookId: string) {
  const lists = [await getTodayStudyList(bookId), await getTodaysReviews(bookId)];
  const words: WordRow[] = lists.flatMap(({ list }) => list.filter(({ todayStudied }) => !todayStudied));
  const { advance, isIpaUK } = useAppSettingStore();
  for (const word of words.slice(0, most)) {
    const sound = recordingOf(word) || createSpeechUrl(word.word, isIpaUK ? 1 : 2);
    const page = { wordIds: String(word.id), advance };
    if (!(await isWordKept(word.id, page))) {
      await getWordDetailV2(word.id, "");
      const told = JSON.stringify(await getWordDetailWithExamples(page));
      const pictures = [...told.matchAll(/"(\/(?:pictures|covers)\/[^"]+)"/g)].map(([, address]) => address!);
      await keepFiles(pictures);
    }
    await keepFiles([sound]);
  }
  // A full phone says nothing of it.
  const last = words.slice(0, most).at(-1);
  if (last && !(await isWordKept(last.id, { wordIds: String(last.id), advance })))
    throw new Error("no room on the phone");
}
