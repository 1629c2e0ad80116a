/*
 * Turns what is known of a list entry or a kept sentence into an address built by `links`. An
 * entry gets an address for each kind handled in the switch, with gaps filled by defaults. A kept
 * sentence gets one only when the ids that its kind needs are there, and the caller has to deal
 * with `undefined`.
 */
import type { ContentItem } from "@velmo/protocol";
import { links, type ChapterQuery } from "./links";

type Entry = Pick<ContentItem, "contentType" | "contentId"> & Partial<ContentItem>;

/** Where an entry of any list leads: to where the learner stopped, as far as its page can open there. */
export function contentAddress(item: Entry): string {
  const { contentType, contentId } = item;
  // There is no default case: under strict null checks a new content type without a case fails to
  // compile, as the function must return a string.
  switch (contentType) {
    case "VIDEO":
      return links.mediaStudy({ id: contentId, channelId: item.channelId });
    case "READING":
      return links.article({ articleUid: item.articleUid ?? contentId });
    case "CHAPTER_BOOK":
      return links.chapterBook(chapterPlace(item));
    case "CHAPTER_PASSAGE":
      return links.chapterReader(chapterPlace(item));
    case "THEME_SERIES":
      return links.themeSeries({ seriesUid: contentId });
    case "THEME_CASE":
      return links.themeCase({ caseUid: contentId });
    case "THEME_EPISODE":
      // `??` replaces only null and undefined, so an empty `levelCode` would stay empty here,
      // unlike in `sentenceAddress`.
      return links.themeReader({
        episodeUid: item.episodeUid ?? contentId,
        caseUid: item.caseUid ?? "",
        levelCode: item.levelCode ?? "FIT",
        sentenceUid: item.lastSentenceUid ?? "",
      });
    case "COLUMN":
      return links.media();
  }
}

const chapterKeys = ["libraryLevelCode", "articleId", "seriesId", "bookId", "versionId", "passageId"] as const;
/**
 * Leaves out empty fields, so that they don't appear in the query: a `bookId` of "7", an empty
 * `passageId` and a `lastSentenceId` of "31" give just `bookId` "7" and `sentenceId` "31".
 */
const chapterPlace = (item: Entry): ChapterQuery => ({
  ...Object.fromEntries(chapterKeys.flatMap((key) => (item[key] ? [[key, item[key]]] : []))),
  ...(item.lastSentenceId && { sentenceId: item.lastSentenceId }),
});

/** What is known of a kept sentence; what its kind doesn't have is "" or 0. */
type KeptSentence = {
  contentType: "VIDEO" | "READING" | "THEME_EPISODE" | "CHAPTER_SENTENCE";
} & Record<
  | "videoId"
  | "channelId"
  | "sentenceMd5"
  | "articleUid"
  | "sentenceUid"
  | "caseUid"
  | "episodeUid"
  | "levelCode"
  | "bookId"
  | "versionId"
  | "articleId"
  | "passageId"
  | "chapterSentenceId",
  string
> &
  Record<"bodyVersion" | "sentenceIndex", number>;

/** The text at that very sentence; nothing when too little is known of it. */
export function sentenceAddress(sentence: KeptSentence): string | undefined {
  const { sentenceUid, channelId, levelCode, caseUid } = sentence;
  if (sentence.contentType === "CHAPTER_SENTENCE") {
    const { bookId, versionId, articleId, passageId, chapterSentenceId: sentenceId } = sentence;
    if (!versionId || !passageId || !sentenceId) return undefined;
    // `bookId` and `articleId` may still be empty at this point and are dropped; the other three
    // have been checked.
    const known = Object.entries({ bookId, versionId, articleId, passageId, sentenceId }).filter(([, value]) => value);
    return links.chapterReader(Object.fromEntries(known));
  }
  if (sentence.contentType === "THEME_EPISODE") {
    const { episodeUid } = sentence;
    if (!episodeUid || !sentenceUid) return undefined;
    return links.themeReader({ episodeUid, caseUid, levelCode: levelCode || "FIT", sentenceUid });
  }
  if (sentence.contentType === "READING") {
    const { articleUid, bodyVersion } = sentence;
    if (!articleUid || !sentenceUid) return undefined;
    // A `bodyVersion` of 0 means unknown, hence `||` and not `??`: it becomes 1.
    return links.articleText({ articleUid, bodyVersion: bodyVersion || 1, sentenceUid });
  }
  const { videoId: id, sentenceMd5, sentenceIndex } = sentence;
  // An index of 0 is valid, so it is tested as an integer and not for being truthy.
  if (!id || !sentenceMd5 || !Number.isInteger(sentenceIndex)) return undefined;
  return links.mediaStudy({ id, channelId, mode: "read", sentenceIndex, sentenceMd5 });
}
