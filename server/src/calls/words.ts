import type { WordRecord } from "@velmo/protocol";
import { studyDay } from "../clock.ts";
import { idsIn } from "../http/ids.ts";
import { loginNeeded, Refusal } from "../http/refusal.ts";
import { eachOf, type Parts } from "../parts.ts";
import type { Learner } from "../areas/accounts/learner.ts";
import type { Server } from "./shared/server.ts";
import { chineseAddress } from "../providers/addresses.ts";
import type { Database } from "../database/migrate.ts";
import { readableBook } from "../areas/books/rights.ts";
import { mainBookOf } from "../areas/books/mainBook.ts";
import { dueWords } from "../areas/study/todaysWords.ts";
import { quickCard } from "../areas/words/card.ts";
import * as examples from "../areas/words/examples.ts";
import { findWords, meantBy } from "../areas/words/lookup.ts";
import * as marks from "../areas/words/marks.ts";
import { phoneticIndex } from "../areas/words/phoneticIndex.ts";
import { questionDetail, wordsWithSentence } from "../areas/words/question.ts";
import { wordsSharing, type PartKind } from "../areas/books/related.ts";
import { recordsInParts, rowsInParts, wordRecords } from "../areas/words/rows.ts";
import { emptyRecord } from "../areas/words/stored.ts";
import { searchBook } from "../areas/books/searchBook.ts";
import { countSearch, searchWords } from "../areas/words/search.ts";

export function wordRoutes(server: Server) {
  lookups(server);
  details(server);
  links(server);
  changes(server);
  ownExamples(server);
}

function lookups({ call }: Server) {
  call("/kq/seed/word/info", async ({ db, learner, body }) => {
    const spellings = [...new Set(body.letter.split("|").map((one) => one.trim()))].filter(Boolean).slice(0, 500);
    const ids =
      spellings.length === 1
        ? await allMeant(db, spellings[0]!)
        : [...new Set((await findWords(db, spellings)).values())];
    return {
      list: longList(db, learner, ids),
      personalExamplesByWordId: await examples.personalExamples(db, learner?.id, ids),
    };
  });
  call("/kq/seed/word/word/simple", async ({ db, learner, body }) => ({
    detail: await quickCard(db, learner?.id, body.letter),
  }));
  call("/kq/seed/word/index", () => Promise.resolve({ list: phoneticIndex }));
  call("/kq/seed/word/searchword/v2", async ({ db, learner, body }) => {
    const paging = { pageNum: body.pageNum ?? 1, pageSize: Math.min(body.pageSize ?? 20, 100) };
    const bookId = String(body.bookId ?? "");
    const list = bookId
      ? searchBook(db, learner.id, await readableBook(db, learner, bookId, body.userNo), body.word, paging)
      : searchWords(db, body.word, paging);
    return { list: await list };
  });
  call("/kq/seed/word/user/word/search/record", async ({ db, body, request }) => {
    // She has found her word, whether the disk has room for a count or not.
    await countSearch(db, body.word, body.newType === 1).catch((err: Error) =>
      request.log.warn({ err }, "a search could not be counted"),
    );
    return null;
  });
  call("/kq/seed/sentence/audio/url", async ({ body }) => chineseAddress(body.q));
}

/**
 * Records of many words. As many as a page can show come whole, fewer to a visitor; behind them stands what lists draw,
 * so that a practice with a whole book has its order and its marks at once.
 */
async function* longList(db: Database, learner: Learner | undefined, ids: number[]): Parts<WordRecord> {
  if (!learner && ids.length > 500) throw loginNeeded();
  const whole = learner ? 500 : 60;
  yield* recordsInParts(db, learner?.id, ids.slice(0, whole));
  yield* eachOf(rowsInParts(db, learner?.id, ids.slice(whole)), (row) => Object.assign(row, emptyRecord));
}

/** "left" opens with its own page and has that of "leave" behind it. */
async function allMeant(db: Database, spelling: string) {
  const hits = (await meantBy(db, [spelling])).get(spelling) ?? [];
  const exact = hits.some(({ by }) => by === "exact");
  const shown = exact ? hits.filter(({ by }) => by !== "capitals") : hits;
  return shown.length ? shown.map(({ id }) => id) : [...(await findWords(db, [spelling])).values()];
}

function details({ call }: Server) {
  call("/kq/seed/word/detail/id", async ({ db, learner, body }) => ({
    list: await wordRecords(db, learner?.id, [Number(body.wordIds)], body.advance),
  }));
  call("/kq/seed/word/detail/id/v2", async ({ db, learner, body }) => {
    const wordId = Number(body.wordId);
    return {
      wordInfo: await questionDetail(db, learner.id, wordId, idsIn(body.wordIds ?? "")),
      personalExamplesByWordId: await examples.personalExamples(db, learner.id, [wordId]),
    };
  });
  call("/kq/seed/word/detail/ids/v2", async ({ db, learner, body, now }) => {
    const ids = await askedOrDue(db, learner, body, now);
    return {
      list: longList(db, learner, ids),
      personalExamplesByWordId: await examples.personalExamples(db, learner.id, ids),
    };
  });
  call("/kq/seed/word/detail/ids/v3", async ({ db, learner, body, now }) => {
    const ids = await askedOrDue(db, learner, body, now);
    return { list: longList(db, learner, body.having ? await wordsWithSentence(db, ids) : ids) };
  });
  call("/kq/seed/word/detail/ids/v4", async ({ db, learner, body, now }) => ({
    list: longList(db, learner, await askedOrDue(db, learner, body, now)),
  }));
}

type Asked = { wordIds: string; review?: number; curBook?: boolean; bookId?: string | number };

/** Named words come as they are, whatever book is open; without names a review takes those that are due. */
async function askedOrDue(
  db: Database,
  learner: Learner | undefined,
  { wordIds, review, curBook, bookId }: Asked,
  now: Date,
) {
  if (wordIds || !review || !learner) return idsIn(wordIds);
  return dueWords(db, learner.id, studyDay(now), {
    bookId: String(bookId ?? ""),
    ...(curBook !== undefined && { curBook }),
  });
}

function links({ call }: Server) {
  const sharing = async (
    db: Database,
    learner: Learner | undefined,
    body: { wordId: string | number; bookId?: string | number },
    kind: PartKind,
    key: string,
  ) => {
    const bookId = String(body.bookId ?? "") || (learner && (await mainBookOf(db, learner.id))) || "";
    return wordsSharing(db, learner?.id, { kind, key, except: Number(body.wordId), bookId });
  };
  const affixes = ["prefix", "stem", "suffix"] as const;
  call("/kq/seed/word/detail/prefix/id", ({ db, learner, body }) =>
    sharing(db, learner, body, affixes[body.searchPrefixType], body.searchPrefixKey),
  );
  // The M of "Monday" sounds like any m.
  call("/kq/seed/word/detail/zrpd/id", ({ db, learner, body }) =>
    sharing(db, learner, body, "phonics", body.searchZrpdKey.toLowerCase()),
  );
  call("/kq/seed/word/detail/phonetic/id", ({ db, learner, body }) =>
    sharing(db, learner, body, "phoneme", body.searchPhoneticKey),
  );
}

function changes({ call }: Server) {
  call("/kq/seed/word/user/addword/v2", async ({ db, learner, body, now }) => {
    const wordId = Number(body.wordId);
    const wasOnlyShown = body.studyFlag === 1 && body.type === 0;
    if (body.type !== undefined && !wasOnlyShown) await marks.setFamiliarity(db, learner.id, [wordId], body.type, now);
    if (body.collect === undefined) return { wordNo: 0 };
    const wordNo = await marks.setFavourite(db, learner.id, wordId, body.collect === 1);
    if (body.collect === 1 && !wordNo) throw new Refusal("没有找到这个单词");
    return { wordNo };
  });
  call("/kq/seed/word/user/addword", async ({ db, learner, body }) => {
    await marks.setOwnMeaning(db, learner.id, Number(body.wordId), meaningLines(body.trans));
    return null;
  });
  call("/kq/seed/word/user/collect/words", async ({ db, learner, body }) => {
    const asked = idsIn(body.wordIds);
    const added = await marks.addFavourites(db, learner.id, asked);
    const failedIds = asked.filter((id) => !added.has(id));
    return { successIds: asked.filter((id) => added.has(id)), failedIds, res: failedIds.length ? 0 : 1 };
  });
  call("/kq/seed/word/user/familiar/batch", async ({ db, learner, body, now }) => {
    const ids = idsIn(body.wordIds);
    if (body.type === 2) await marks.setFamiliarity(db, learner.id, ids, 2, now);
    else await marks.unmarkMastered(db, learner.id, ids);
    return null;
  });
}

/** Lists read the meaning as a JSON list; anything else would leave the word without one. */
function meaningLines(text: string) {
  if (!text) return "";
  try {
    const lines: unknown = JSON.parse(text);
    if (Array.isArray(lines) && lines.every((line) => typeof line === "string"))
      return lines.some((line) => line.trim()) ? text : "";
  } catch {
    // Refused below.
  }
  throw new Refusal("释义格式有误");
}

function ownExamples({ call }: Server) {
  call("/kq/seed/word/personal-examples/detail", async ({ db, learner, body }) => {
    const ids = [Number(body.wordIds)];
    return {
      list: await wordRecords(db, learner.id, ids, body.advance),
      personalExamplesByWordId: await examples.personalExamples(db, learner.id, ids),
    };
  });
  call("/kq/seed/word/personal-examples/update", ({ db, learner, body }) =>
    db.transaction(async (turn) => {
      const wordId = Number(body.wordId);
      await examples.holdExamples(turn, learner.id, wordId);
      switch (body.action) {
        case "add":
        case "edit":
          await examples.saveExample(turn, learner.id, wordId, body);
          break;
        case "delete":
          await examples.deleteExample(turn, learner.id, wordId, body.customId);
          break;
        case "pinCustom":
          await examples.pinOwnExample(turn, learner.id, wordId, body.customId);
          break;
        case "pinSystem":
          await examples.putFirst(turn, learner.id, wordId, { sentence: body.sentence, meaning: body.meaning });
      }
      return examples.examplesOf(turn, learner.id, wordId);
    }),
  );
}
