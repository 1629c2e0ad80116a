import { readableBook } from "../areas/books/rights.ts";
import { saveUnitList } from "../areas/books/units.ts";
import { unitPassage } from "../areas/sentences/passage.ts";
import { savedSentences, sentenceBooks, sentenceUnits, unitSentences } from "../areas/sentences/reading.ts";
import { keptSentences } from "../areas/library/sentences.ts";
import { keepReading, readOn } from "../areas/sentences/recordings.ts";
import * as saved from "../areas/sentences/saved.ts";
import * as writing from "../areas/sentences/writing.ts";
import { dayOf } from "../areas/study/checkIn.ts";
import { studyShownTo } from "../areas/groups/rights.ts";
import { studyDay } from "../clock.ts";
import { msToKeep } from "../http/budget.ts";
import { once } from "./shared/once.ts";
import type { Server } from "./shared/server.ts";

export function sentenceRoutes(server: Server) {
  readingCalls(server);
  savedCalls(server);
  changeCalls(server);
  recordingCalls(server);
}

function readingCalls({ call, providers }: Server) {
  call("/kq/seed/sentence/query/books/v2", async ({ db, learner }) => {
    providers.tagger.prepare();
    const ofTexts = { pageSize: 1, includeReading: true, includeChapter: true };
    const [first, ...others] = await sentenceBooks(db, learner.id);
    const { total: keptInTexts } = await keptSentences(db, learner.id, ofTexts);
    return { list: [{ ...first!, keptInTexts }, ...others] };
  });
  call("/kq/seed/sentence/query/bookunits/v2", async ({ db, learner, body }) => {
    const book = await readableBook(db, learner, body.bookId, body.userNo);
    return {
      bookName: book.name,
      selfBook: book.own || book.system,
      units: await sentenceUnits(db, learner.id, book),
    };
  });
  call("/kq/seed/sentence/query/sys/bookunits", async ({ db, learner, body }) => {
    const book = await readableBook(db, learner, body.bookId);
    return { bookName: book.name, units: await sentenceUnits(db, null, book) };
  });
  call("/kq/seed/sentence/book/unit/list/v2", async ({ db, learner, body }) =>
    unitSentences(db, learner.id, await readableBook(db, learner, body.bookId, body.userNo), body.unitId),
  );
  call("/kq/seed/sentence/sys/book/unit/list", async ({ db, learner, body }) =>
    unitSentences(db, learner.id, await readableBook(db, learner, body.bookId), body.unitId, { printed: true }),
  );
  call("/kq/seed/word/book/unit/passage", async ({ db, learner, body }) => ({
    data: await unitPassage(db, learner.id, await readableBook(db, learner, body.bookId), body.unitId),
  }));
  call("/kq/seed/sentence/single/list", ({ db, learner }) => savedSentences(db, learner.id));
}

function savedCalls({ call, providers }: Server) {
  call("/kq/seed/sentence/single/detail", ({ db, learner, body, request }) =>
    saved.sentenceDetail(db, learner.id, providers.tagger.forAsker(request.asker), body.sentence),
  );
  call("/kq/seed/sentence/single/save", async ({ db, learner, body, request }) => {
    const written = await saved.toSave(db, learner.id, providers.tagger.forAsker(request.asker), body);
    await db.transaction((turn) => saved.saveSentences(turn, learner.id, written));
    return 1;
  });
  call("/kq/seed/sentence/remove", async ({ db, learner, body }) => {
    await saved.removeSaved(db, learner.id, Number(body.id));
    return null;
  });
}

function changeCalls({ call, providers }: Server) {
  call("/kq/seed/sentence/update/V2", async ({ db, learner, body }) => {
    await db.transaction((turn) =>
      "familiarType" in body
        ? writing.markSentence(turn, learner, body, body.familiarType)
        : writing.changeMeaning(turn, learner, body, body.cnContent),
    );
    return 1;
  });
  call("/kq/seed/sentence/update", async ({ db, learner, body, request }) => {
    const written = await writing.readTyped(db, providers.tagger.forAsker(request.asker), body);
    await db.transaction((turn) => writing.rewrite(turn, learner, body, written));
    return null;
  });
  call("/kq/seed/sentence/book/unit/import", async (ask) => {
    const { db, learner, body, request } = ask;
    const written = await writing.readTyped(db, providers.tagger.forAsker(request.asker), body);
    return once(ask, body.requestId, async (turn) => {
      await writing.importSentences(turn, learner, body, written);
      return null;
    });
  });
  call("/kq/seed/sentence/save", async ({ db, learner, body }) => {
    await db.transaction((turn) => writing.saveOrder(turn, learner, body));
    return null;
  });
  call("/kq/seed/sentence/move", async ({ db, learner, body }) => {
    const moved = body.moveIds.map((index, at) => ({ index, enContent: body.enContents[at] ?? "" }));
    await db.transaction((turn) => writing.moveSentences(turn, learner, body.id, moved, body.targetId));
    return null;
  });
  call("/kq/seed/sentence/book/unit/list/save", async ({ db, learner, body }) => {
    await db.transaction((turn) =>
      saveUnitList(turn, learner, String(body.bookId), body.tagIdsSen, writing.sentencesOfUnits),
    );
    return null;
  });
}

function recordingCalls({ call }: Server) {
  call("/kq/seed/sentence/study/record/add", async ({ db, learner, body, now, request }) => {
    request.spend(msToKeep(body.scoreInfo));
    await keepReading(db, learner.id, body, studyDay(now));
    return null;
  });
  call("/kq/wordreview/user/sentence/report", async ({ db, learner, body, now }) => ({
    sentences: await readOn(db, await studyShownTo(db, learner, body.userNo ?? ""), dayOf(body.dateTag, studyDay(now))),
  }));
}
