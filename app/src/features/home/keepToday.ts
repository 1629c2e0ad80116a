import { useAppSettingStore } from "../../core/appSetting";
import { getTodayStudyList } from "../../core/calls/study";
import { getWordDetailWithExamples } from "../../core/calls/words";
import { keepFiles } from "../../platform/offline";
import { recordingOf } from "../../study/accent";
import { createSpeechUrl } from "../../study/speechUrl";

const most = 30;

/**
 * Today's words for a time without a network: their list, each one's page with its pictures, and how it sounds. One after
 * another, so that whatever she does meanwhile goes first.
 */
export async function keepToday(bookId: string) {
  const { list } = await getTodayStudyList(bookId);
  const { advance, isIpaUK } = useAppSettingStore();
  for (const word of list.slice(0, most)) {
    const page = JSON.stringify(await getWordDetailWithExamples({ wordIds: String(word.id), advance }));
    const pictures = [...page.matchAll(/"(\/(?:pictures|covers)\/[^"]+)"/g)].map(([, address]) => address!);
    await keepFiles([recordingOf(word) || createSpeechUrl(word.word, isIpaUK ? 1 : 2), ...pictures]);
  }
}
