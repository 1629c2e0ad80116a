/*
 * Gives typed functions for word books: the learner's own, the catalogue, their units, tags and
 * words, and sharing. Lists that she may want to see again without a network go through seenCall,
 * which can fall back on a kept answer. Changes go through callTo, so they aren't queued and a
 * failure reaches the caller. One unit's detail takes an extra step, in which her own examples are
 * joined to its words.
 */
import type { Body } from "@velmo/protocol";
import { attachPersonalExamples } from "./personalExamples";
import { callTo, seenCall } from "./callTo";

/**
 * A kept answer may be older than the last addUserBook or removeBook, as nothing here renews it
 * after a change.
 */
export const getMyBooks = seenCall("/kq/seed/word/book/mine");
export const addUserBook = callTo("/kq/seed/word/user/addbook");
export const removeBook = callTo("/kq/seed/word/book/remove");
export const updateUserBook = callTo("/kq/seed/word/user/updateuserbook");
export const getSelfBooks = callTo("/kq/seed/word/user/selfbooks");
/** One `requestId` for each book that she wants: a retry makes no second one. */
export const createBook = callTo("/kq/seed/word/book/units/v2/create-book");
/**
 * Made with callTo rather than seenCall, so what is pending is always asked afresh.
 */
export const listPendingBooks = callTo("/kq/seed/word/book/units/v2/pending");
export const listBookLabels = callTo("/kq/seed/word/book/labels/list");
export const setBookLabel = callTo("/kq/seed/word/book/labels/set");

export const getBookWordList = seenCall("/kq/seed/word/book/word/list/v2");
/**
 * Unlike getBookWordList this keeps no answer, so without a network the caller gets the error.
 */
export const getBookWordsByIds = callTo("/kq/seed/word/book/word/list/ids");
/** A unit's words: of a system book by name, of an own or shared book by tag. */
export const getBookUnitWords = seenCall("/kq/seed/word/book/units/v2");
export const getBookTagWords = seenCall("/kq/seed/word/book/tags/v3");
/**
 * Not exported, so that other modules get a unit's detail through getBookUnitDetail, with the
 * examples already attached.
 */
const askUnitDetail = callTo("/kq/seed/word/book/unit/detail/v2");
/**
 * The examples come in the same reply as the words, so joining them costs no second request. If
 * the request fails, nothing is joined and the error passes through.
 */
export const getBookUnitDetail = async (body: Body<"/kq/seed/word/book/unit/detail/v2">) =>
  attachPersonalExamples(await askUnitDetail(body));

export const getBookTagList = seenCall("/kq/seed/word/book/tagList/v2");
export const getUserTags = seenCall("/kq/seed/word/user/tags");
export const addUserTag = callTo("/kq/seed/word/user/tags/add");
export const getSelfBookTags = callTo("/kq/seed/word/user/selfbooktags");
export const addBookWord = callTo("/kq/seed/word/user/addbookword");
export const removeNewWord = callTo("/kq/seed/word/user/removenewword");
/** Without an action: only the list of units. */
export const manageBookUnits = callTo("/kq/seed/word/book/units/v2/manage");
export const postUnitContents = callTo("/kq/seed/word/book/units/v2/contents");
/**
 * The path is that of commitNewWords with /pre added. Nothing here ties the two together: whoever
 * wants a preview before the import must call them in that order.
 */
export const previewNewWords = callTo("/kq/seed/word/user/importnewword/pre");
export const commitNewWords = callTo("/kq/seed/word/user/importnewword");
export const importImageWords = callTo("/kq/seed/word/user/importimageword");
export const batchUpdateWordTag = callTo("/kq/seed/word/user/tag/batch");
export const updateNewWord = callTo("/kq/seed/word/user/changenewword");
export const printWords = callTo("/kq/wordreview/word/export/pdf");
export const saveTagOrder = callTo("/kq/seed/word/book/tagList/save");
export const listCatalogueBooks = callTo("/kq/seed/word/book/list");
export const searchCatalogueBooks = callTo("/kq/seed/word/book/list/search");
export const generateBookShareCode = callTo("/kq/seed/word/book/share/generate");
export const syncBookToSubAccount = callTo("/kq/seed/word/book/share/sync");
export const redeemBookShareCode = callTo("/kq/seed/word/book/share/redeem");

/** What a book's words are made of: its sounds, its letter groups, its affixes and roots. */
export const getBookSounds = callTo("/kq/seed/word/detail/phonetic/book");
/**
 * These three take a whole book and share the /kq/seed/word/detail prefix; none of their answers
 * is kept for use without a network.
 */
export const getBookLetterGroups = callTo("/kq/seed/word/detail/zrpd/book");
export const getBookAffixes = callTo("/kq/seed/word/detail/prefix/book");
