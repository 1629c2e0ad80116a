import type { Body, Path, Reply } from "@velmo/protocol";
import { trackEvent } from "../analytics";
import { callTo } from "./callTo";

/** A change to her own sentences, which the usage figures count. */
const savingCall =
  <P extends Path>(path: P) =>
  async (body: Body<P>): Promise<Reply<P>> => {
    const reply = await (callTo(path) as (body: Body<P>) => Promise<Reply<P>>)(body);
    trackEvent("plan_saved", "MY_SENTENCE_BOOK");
    return reply;
  };

export const listSentenceBooks = callTo("/kq/seed/sentence/query/books/v2");
/** The units of a book as this learner has them, and as they were printed. */
export const getSentenceBookUnits = callTo("/kq/seed/sentence/query/bookunits/v2");
export const getSystemSentenceBookUnits = callTo("/kq/seed/sentence/query/sys/bookunits");
export const getSentenceUnitList = callTo("/kq/seed/sentence/book/unit/list/v2");
export const getSystemSentenceUnitList = callTo("/kq/seed/sentence/sys/book/unit/list");
/** The story of a word book's unit. */
export const getUnitPassage = callTo("/kq/seed/word/book/unit/passage");

/** Single sentences that she saved wherever she met them. */
export const listSavedSentences = callTo("/kq/seed/sentence/single/list");
export const getSentenceDetail = callTo("/kq/seed/sentence/single/detail");
export const saveSentence = savingCall("/kq/seed/sentence/single/save");
export const removeSentence = callTo("/kq/seed/sentence/remove");

/** A sentence's familiarity or meaning. `enContent` is its English as it is shown; 1 means saved. */
export const updateBookSentence = savingCall("/kq/seed/sentence/update/V2");
/** Typed text in a sentence's place; at the end of the list when `enContent` is "". */
export const rewriteSentence = savingCall("/kq/seed/sentence/update");
export const importSentences = callTo("/kq/seed/sentence/book/unit/import");
export const saveSentenceOrder = savingCall("/kq/seed/sentence/save");
export const moveSentences = callTo("/kq/seed/sentence/move");
export const saveSentenceUnits = savingCall("/kq/seed/sentence/book/unit/list/save");
export const addSentenceReading = callTo("/kq/seed/sentence/study/record/add");
/** What was read aloud on a day, by the learner or by somebody whose study she may see. */
export const getSentenceReport = callTo("/kq/wordreview/user/sentence/report");
export const printSentences = callTo("/kq/wordreview/sentence/export/pdf");
export const importSentencesFromImage = callTo("/kq/seed/word/user/importimageword/V2");
