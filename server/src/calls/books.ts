import type { FastifyRequest } from "fastify";
import { studyDay } from "../clock.ts";
import { idsIn } from "../http/ids.ts";
import { wholeList } from "../parts.ts";
import { once } from "./shared/once.ts";
import type { Server } from "./shared/server.ts";
import { personalExamples } from "../areas/words/examples.ts";
import { rowsInParts } from "../areas/words/rows.ts";
import { importWords, photographedWords, previewWords } from "../areas/books/importing.ts";
import { fileWords, removeEntries, respell, switchFavourite } from "../areas/books/ownWords.ts";
import { allWords, placesFor, tagWords, unitWords } from "../areas/books/reading.ts";
import { readableBook } from "../areas/books/rights.ts";
import { copyToSubAccount, limitTries, makeCode, redeemCode } from "../areas/books/sharing.ts";
import { bookStatistics } from "../areas/books/statistics.ts";
import * as shelf from "../areas/books/shelf.ts";
import { unitsOf } from "../areas/books/contents.ts";
import { booksOfGroups } from "../areas/groups/groups.ts";
import * as units from "../areas/books/units.ts";
import { keepDay } from "../areas/study/homeIndex.ts";
import { withCounts } from "../areas/sentences/reading.ts";
import { unwrapped } from "../areas/sentences/pasted.ts";
import { importSentences, moveSentences, readTyped, rewrite, sentencesOfUnits } from "../areas/sentences/writing.ts";

export function bookRoutes(server: Server) {
  shelfCalls(server);
  sharingCalls(server);
  readingCalls(server);
  statisticsCalls(server);
  unitCalls(server);
  ownWordCalls(server);
}

function shelfCalls({ call }: Server) {
  call("/kq/seed/word/book/list", ({ db, learner }) => shelf.catalogue(db, learner.id));
  call("/kq/seed/word/book/list/search", async ({ db, learner, body }) => ({
    list: await shelf.searchCatalogue(db, learner.id, body.bookSearch),
  }));
  call("/kq/seed/word/book/mine", async ({ db, learner, body }) => ({
    list: body.isSys ? await shelf.ownBooks(db, learner.id, "word") : await shelf.takenBooks(db, learner.id),
  }));
  call("/kq/seed/word/user/addbook", async ({ db, learner, body, now }) => {
    const bookId = String(body.bookId);
    const [ofGroup] = await booksOfGroups(db, learner, bookId);
    await db.transaction(async (turn) => {
      await keepDay(turn, learner.id, studyDay(now));
      await shelf.takeBook(turn, learner, bookId, ofGroup?.userNo);
    });
    return null;
  });
  call("/kq/seed/word/book/remove", async ({ db, learner, body }) => {
    await db.transaction((turn) => shelf.removeBook(turn, learner.id, String(body.bookId)));
    return null;
  });
  call("/kq/seed/word/user/updateuserbook", async ({ db, body }) => {
    await shelf.renameBook(db, String(body.bookId), body.bookName);
    return null;
  });
  call("/kq/seed/word/user/selfbooks", async ({ db, learner }) => ({
    list: (await shelf.ownBooks(db, learner.id, "word")).map(({ id, bookName }) => ({ bookId: id, bookName })),
  }));
  call("/kq/seed/word/book/units/v2/create-book", (ask) =>
    once(ask, ask.body.requestId, async (db) => ({
      bookId: await shelf.createBook(db, ask.learner.id, { name: ask.body.bookName, kind: ask.body.kind }),
    })),
  );
  call("/kq/seed/word/book/units/v2/pending", async ({ db, learner }) => ({
    list: await shelf.pendingBooks(db, learner.id),
  }));
  call("/kq/seed/word/book/labels/list", ({ db, learner }) => shelf.labelsOf(db, learner.id));
  call("/kq/seed/word/book/labels/set", ({ db, learner, body }) =>
    db.transaction((turn) => shelf.labelBook(turn, learner.id, String(body.bookId), body.labelName)),
  );
}

function sharingCalls({ call }: Server) {
  call("/kq/seed/word/book/share/generate", async ({ db, learner, body }) => ({
    code: await makeCode(db, learner.id, String(body.bookId), sentencesOfUnits),
  }));
  call("/kq/seed/word/book/share/redeem", (ask) =>
    limitTries(ask.db, ask.learner.id, ask.now, () =>
      once(ask, ask.body.requestId, (db) => redeemCode(db, ask.learner.id, ask.body.code, sentencesOfUnits)),
    ),
  );
  call("/kq/seed/word/book/share/sync", (ask) =>
    once(ask, ask.body.requestId, async (db) => {
      await copyToSubAccount(db, ask.learner.id, String(ask.body.bookId), ask.body.slot, sentencesOfUnits);
      return null;
    }),
  );
}

function readingCalls({ call }: Server) {
  call("/kq/seed/word/book/units/v2", async ({ db, learner, body }) =>
    unitWords(db, learner, await readableBook(db, learner, body.bookId, body.shareUserNo), body.unitName),
  );
  call("/kq/seed/word/book/tags/v3", async ({ db, learner, body }) =>
    tagWords(db, learner, await readableBook(db, learner, body.bookId, body.userNo), body.tagId),
  );
  call("/kq/seed/word/book/unit/detail/v2", async ({ db, learner, body }) => {
    const book = await readableBook(db, learner, body.bookId, body.userNo);
    const units = await unitsOf(db, book.id);
    const named = units.find(({ id, name }) => name === body.unitName || String(id) === body.unitName);
    const { list: inParts, curTagId } = await tagWords(db, learner, book, body.tagId ?? named?.id);
    const list = await wholeList(inParts);
    const wordIds = list.map(({ wordId }) => wordId);
    return {
      list,
      units: units.map(({ id, name }) => ({ id, name })),
      unitName: String(curTagId || ""),
      personalExamplesByWordId: await personalExamples(db, learner.id, wordIds),
    };
  });
  call("/kq/seed/word/book/tagList/v2", async ({ db, learner, body }) => {
    const book = await readableBook(db, learner, body.bookId, body.userNo);
    return { tags: (await unitsOf(db, book.id)).map(({ id, name }) => ({ id, tag: name })) };
  });
  call("/kq/seed/word/book/word/list/v2", async ({ db, learner, body }) => ({
    list: await allWords(db, learner, await readableBook(db, learner, body.bookId, body.userNo)),
  }));
  call("/kq/seed/word/book/word/list/ids", async ({ db, learner, body }) => ({
    list: rowsInParts(db, body.dictionaryOnly ? null : learner.id, idsIn(body.wordIds)),
  }));
}

const parts = { phonetic: ["phoneme"], zrpd: ["phonics"], prefix: ["prefix", "stem", "suffix"] } as const;
function statisticsCalls({ call }: Server) {
  for (const kind of ["phonetic", "zrpd", "prefix"] as const)
    call(`/kq/seed/word/detail/${kind}/book`, async ({ db, learner, body }) => ({
      list: await bookStatistics(db, learner.id, (await readableBook(db, learner, body.bookId)).id, parts[kind]),
    }));
}

function unitCalls({ call }: Server) {
  call("/kq/seed/word/book/units/v2/manage", (ask) =>
    once(ask, ask.body.action === "create" ? ask.body.requestId : undefined, async (db) => {
      const { learner, body } = ask;
      if ("sentences" in body) await moveSentences(db, learner, body.contentId, body.sentences, body.targetUnitId);
      const change = "sentences" in body ? { bookId: body.bookId, kind: body.kind } : body;
      const reply = await units.manageUnits(db, learner, change, sentencesOfUnits);
      return body.kind === "sentence" ? { ...reply, units: await withCounts(db, reply.units) } : reply;
    }),
  );
  call("/kq/seed/word/book/tagList/save", async ({ db, learner, body }) => {
    await db.transaction((turn) =>
      units.saveUnitList(turn, learner, String(body.bookId), body.tagIds, sentencesOfUnits),
    );
    return null;
  });
  call("/kq/seed/word/user/tags", async ({ db, learner }) => ({ list: await units.tagsOf(db, learner.id) }));
  call("/kq/seed/word/user/tags/add", async ({ db, learner, body }) => {
    await units.addTag(db, learner.id, body.tag);
    return null;
  });
}

/** What it takes to read a page. */
const msAPhoto = 3000;

function ownWordCalls({ call, providers }: Server) {
  call("/kq/seed/word/user/selfbooktags", async ({ db, learner, body }) => ({
    list: await placesFor(db, learner.id, Number(body.wordId)),
  }));
  call("/kq/seed/word/user/addbookword", ({ db, learner, body }) =>
    db.transaction(async (turn) => {
      const wordId = Number(body.wordId);
      if (String(body.bookId) === "0") return { res: await switchFavourite(turn, learner.id, wordId, body.collect) };
      await fileWords(turn, learner, String(body.bookId), body.tagId ?? 0, [wordId]);
      return { res: 1 };
    }),
  );
  call("/kq/seed/word/user/tag/batch", async ({ db, learner, body }) => {
    await db.transaction((turn) => fileWords(turn, learner, String(body.bookId), body.tagId, idsIn(body.wordIds)));
    return null;
  });
  call("/kq/seed/word/user/removenewword", async ({ db, learner, body }) => {
    const ids = body.bookWordIds ? idsIn(body.bookWordIds) : body.bookWordId ? [Number(body.bookWordId)] : [];
    if (ids.length) await db.transaction((turn) => removeEntries(turn, learner.id, ids));
    return null;
  });
  call("/kq/seed/word/user/changenewword", async ({ db, learner, body }) => ({
    succ: true,
    word: await db.transaction((turn) =>
      respell(turn, learner, String(body.bookId), Number(body.bookWordId), body.word),
    ),
  }));
  call("/kq/seed/word/user/importnewword/pre", async ({ db, learner, body }) => ({
    list: await previewWords(db, learner, body),
  }));
  call("/kq/seed/word/user/importnewword", ({ db, learner, body }) =>
    db.transaction((turn) => importWords(turn, learner, body)),
  );
  call("/kq/seed/word/book/units/v2/contents", async (ask) => {
    const { db, learner, body, request } = ask;
    if ("word" in body)
      return body.operation === "previewWords"
        ? { list: await previewWords(db, learner, { ...body, tagId: body.tagId ?? body.unitId }) }
        : db.transaction((turn) => importWords(turn, learner, { ...body, tagId: body.tagId ?? body.unitId }));
    const written = await readTyped(db, providers.tagger.forAsker(request.asker), body);
    return once(ask, "requestId" in body ? body.requestId : undefined, async (turn) => {
      await (body.operation === "updateSentences"
        ? rewrite(turn, learner, body, written)
        : importSentences(turn, learner, body, written));
      return {};
    });
  });
  /** What stands in a photo, line by line. */
  const linesIn = async (image: string, request: FastifyRequest) => {
    request.spend(msAPhoto);
    const picture = Buffer.from(image.slice(image.indexOf(",") + 1), "base64");
    return (await providers.eye.readPage(picture, { from: request.asker })).lines;
  };
  call("/kq/seed/word/user/importimageword", async ({ db, body, request }) => ({
    list: await photographedWords(db, await linesIn(body.image, request)),
  }));
  call("/kq/seed/word/user/importimageword/V2", async ({ body, request }) => ({
    list: unwrapped(await linesIn(body.image, request)),
  }));
}
