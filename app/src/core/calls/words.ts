import type { Body } from "@velmo/protocol";
import { trackEvent } from "../analytics";
import { useAppSettingStore } from "../appSetting";
import { attachPersonalExamples } from "./personalExamples";
import { callTo, seenCall } from "./callTo";
import { keptCall } from "./keptCall";

const askWordInfo = seenCall("/kq/seed/word/info");
const askWordDetailV2 = callTo("/kq/seed/word/detail/id/v2");
const askWordDetailsV2 = seenCall("/kq/seed/word/detail/ids/v2");
const askWordDetailsV3 = seenCall("/kq/seed/word/detail/ids/v3");
/** The star's number comes with the next list. */
const askAddWord = keptCall("/kq/seed/word/user/addword/v2", () => ({ wordNo: 0 }));
const askSearch = callTo("/kq/seed/word/searchword/v2");

export const getWordInfo = async (letter: string) => attachPersonalExamples(await askWordInfo({ letter }));
export const getPhoneticIndex = seenCall("/kq/seed/word/index");
export const getWordSimple = seenCall("/kq/seed/word/word/simple");
export const getWordDetail = seenCall("/kq/seed/word/detail/id");
const askPersonalDetail = seenCall("/kq/seed/word/personal-examples/detail");
/** The same with the sentences that the learner wrote for the word. */
export const getWordDetailWithExamples = async (body: Body<"/kq/seed/word/personal-examples/detail">) =>
  attachPersonalExamples(await askPersonalDetail(body));
export const updatePersonalExamples = callTo("/kq/seed/word/personal-examples/update");

/** A word with its question. `others` are the round's other words; they give the wrong options when the learner wants it harder. */
export async function getWordDetailV2(wordId: number, others: string) {
  const mixed = useAppSettingStore().unitWordMix && others;
  return attachPersonalExamples(await askWordDetailV2({ wordId, ...(mixed && { wordIds: others }) }));
}
export const getWordDetailsV2 = async (body: Body<"/kq/seed/word/detail/ids/v2">) =>
  attachPersonalExamples(await askWordDetailsV2(body));
export const getWordDetailsV3 = (body: Body<"/kq/seed/word/detail/ids/v3">) =>
  askWordDetailsV3({ curBook: useAppSettingStore().curBook, ...body });
export const getWordDetailsV4 = seenCall("/kq/seed/word/detail/ids/v4");

/** Words that share an affix, a letter-sound pair, a phoneme. */
export const getWordPrefixDetail = callTo("/kq/seed/word/detail/prefix/id");
export const getWordPhonicsDetail = callTo("/kq/seed/word/detail/zrpd/id");
export const getWordPhoneticDetail = callTo("/kq/seed/word/detail/phonetic/id");

export async function searchWords(body: Body<"/kq/seed/word/searchword/v2">) {
  const found = await askSearch({ pageSize: 20, ...body });
  if ((body.pageNum ?? 1) === 1) trackEvent("feature_ready", "WORD_SEARCH", { result: "results_loaded" });
  return found;
}

/** A favourite on or off, or a familiarity. */
export async function addUserWordV2(body: Body<"/kq/seed/word/user/addword/v2">) {
  const reply = await askAddWord(body);
  if (body.collect)
    trackEvent("favorite_changed", "FAVORITES", {
      contentId: String(body.wordId),
      result: body.collect === 1 ? "added" : "removed",
    });
  return reply;
}
/** The learner's own meaning of a word. */
export const addUserWord = callTo("/kq/seed/word/user/addword");
export const collectWords = callTo("/kq/seed/word/user/collect/words");
export const batchUpdateFamiliarity = callTo("/kq/seed/word/user/familiar/batch");
export const recordSearch = callTo("/kq/seed/word/user/word/search/record");
