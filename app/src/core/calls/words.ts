import type { Body, PracticeSentence, Reply } from "@velmo/protocol";
import { trackEvent } from "../analytics";
import { apiClient } from "../apiClient";
import { useAppSettingStore } from "../appSetting";
import { parseJsonValue } from "../json";
import { keepReply, keptReply, orKept } from "../keptReplies";
import { attachPersonalExamples } from "./personalExamples";
import { callTo, seenCall } from "./callTo";
import { keptCall } from "./keptCall";

const askWordInfo = seenCall("/kq/seed/word/info");
const questionPath = "/kq/seed/word/detail/id/v2";
const askWordDetailsV2 = seenCall("/kq/seed/word/detail/ids/v2");
/** The star's number comes with the next list. */
const askAddWord = keptCall("/kq/seed/word/user/addword/v2", () => ({ wordNo: 0 }));
const askSearch = callTo("/kq/seed/word/searchword/v2");

export const getWordInfo = async (letter: string) => attachPersonalExamples(await askWordInfo({ letter }));
export const getPhoneticIndex = seenCall("/kq/seed/word/index");
export const getWordSimple = seenCall("/kq/seed/word/word/simple");
export const getWordDetail = seenCall("/kq/seed/word/detail/id");
const pagePath = "/kq/seed/word/personal-examples/detail";
const askPersonalDetail = seenCall(pagePath);
/** The same with the sentences that the learner wrote for the word. */
export const getWordDetailWithExamples = async (body: Body<typeof pagePath>) =>
  attachPersonalExamples(await askPersonalDetail(body));
export const updatePersonalExamples = callTo("/kq/seed/word/personal-examples/update");

/** A word with its question. `others` are the round's other words; they give the wrong options when the learner wants it harder. */
export async function getWordDetailV2(wordId: number, others: string) {
  const mixed = useAppSettingStore().unitWordMix && others;
  const ask = () => apiClient.post(questionPath, { wordId, ...(mixed && { wordIds: others }) });
  return attachPersonalExamples(await orKept(questionPath, { wordId }, ask));
}
export const getWordDetailsV2 = async (body: Body<"/kq/seed/word/detail/ids/v2">) =>
  attachPersonalExamples(await askWordDetailsV2(body));
/** Without a network those of them whose questions the phone has, in whatever company it has met them. */
export function getWordDetailsV3(about: Body<"/kq/seed/word/detail/ids/v3">) {
  const path = "/kq/seed/word/detail/ids/v3";
  const body = { curBook: useAppSettingStore().curBook, ...about };
  return orKept(
    path,
    body,
    () => apiClient.post(path, body),
    async () => {
      const ids = body.wordIds.split("|").filter(Boolean).map(Number);
      const kept = await Promise.all(ids.map((wordId) => keptReply<Question>(questionPath, { wordId })));
      const list = kept.flatMap((reply) => reply?.wordInfo ?? []).filter((word) => !body.having || hasSentence(word));
      return list.length ? { list } : undefined;
    },
  );
}
/** Whether the phone has its question and its page. */
export const isWordKept = async (wordId: number, page: Body<typeof pagePath>) =>
  Boolean((await keptReply(questionPath, { wordId })) && (await keptReply(pagePath, page)));
/** She has answered it. Should the phone have to ask it again in the server's place, it isn't new to her. */
export async function notNewAnyMore(wordId: number) {
  const kept = await keptReply<Question>(questionPath, { wordId });
  if (!kept?.wordInfo || kept.wordInfo.repetition) return;
  kept.wordInfo.repetition = 1;
  await keepReply(questionPath, { wordId }, kept);
}

type Question = Reply<typeof questionPath>;
const hasSentence = ({ sentence }: { sentence: string }) =>
  Boolean((parseJsonValue(sentence) as Partial<PracticeSentence> | null)?.enContent);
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
