import { Type, type Static } from "typebox";
import { BookId, DateTag, Id, Nothing, reply, RequestId, sharedBy, text, type Call } from "./call.ts";
import type { BookRecord, SentenceRecord, SentenceUnit, UnitPassage } from "./records.ts";

/** An own book's unit has a number, a system book's is called by its name. */
export type SentenceBookUnit = { unitId: number | string; unitName: string; sentenceCount: number };

/** A number, or in a system book a name. */
const UnitKey = Type.Union([Id, text(200)]);
const unit = { bookId: BookId, unitId: UnitKey };

/** JSON list of the lines that somebody typed or pasted. */
const Lines = text(20_000);
/** What is to be read: each line as it stands, or cut into its sentences. */
export const typedSentences = { passage: Lines, autoSplit: Type.Boolean() };

/**
 * The sentence that a change means: its list, its place in it from 0, and its English as the learner saw it. When
 * another sentence stands there by now, the change is refused.
 */
export const namedSentence = { id: Id, sentenceIndex: Type.Integer({ minimum: 0 }), enContent: text(3000) };

/** What is printed of a unit, in this order. */
const SentenceExportRequest = Type.Object({
  /** "all" both languages, "en" and "ch" one of them. */
  exportType: Type.Union([Type.Literal("all"), Type.Literal("en"), Type.Literal("ch")]),
  pdfTitle: Type.Optional(text(200)),
  /** The page numbers; title and sentences come as she reads them. */
  inTraditional: Type.Optional(Type.Boolean()),
  sentenceList: Type.Array(Type.Object({ en: text(3000), ch: text(3000) }), { minItems: 1, maxItems: 2000 }),
});
export type SentenceExportBody = Static<typeof SentenceExportRequest>;

export const sentenceCalls = {
  /** "0" is the book of single saved sentences. `sys` 1: textbooks, and system books in which she keeps sentences. */
  "/kq/seed/sentence/query/books/v2": { who: "learner", body: Nothing, reply: reply<{ list: BookRecord[] }>() },
  /** `selfBook`: she may change the sentences; in a system book she then has an edition of her own. */
  "/kq/seed/sentence/query/bookunits/v2": {
    who: "learner",
    body: Type.Object({ bookId: BookId, ...sharedBy }),
    reply: reply<{ bookName: string; selfBook: boolean; units: SentenceBookUnit[] }>(),
  },
  "/kq/seed/sentence/query/sys/bookunits": {
    who: "learner",
    body: Type.Object({ bookId: BookId }),
    reply: reply<{ bookName: string; units: SentenceBookUnit[] }>(),
  },
  /** A unit as this learner has it. */
  "/kq/seed/sentence/book/unit/list/v2": {
    who: "learner",
    body: Type.Object({ ...unit, ...sharedBy }),
    reply: reply<SentenceUnit>(),
  },
  /** A system book's unit as it was printed. */
  "/kq/seed/sentence/sys/book/unit/list": { who: "learner", body: Type.Object(unit), reply: reply<SentenceUnit>() },

  /** The story of a unit; a unit's words tell by `hasPassage` whether there is one. */
  "/kq/seed/word/book/unit/passage": {
    who: "learner",
    body: Type.Object(unit),
    reply: reply<{ data: UnitPassage }>(),
  },

  // Single sentences that a learner saves wherever she meets them.
  "/kq/seed/sentence/single/list": { who: "learner", body: Nothing, reply: reply<SentenceUnit>() },
  /** A sentence from anywhere, taken apart; `id` is that of her saved copy, 0 when she has none. */
  "/kq/seed/sentence/single/detail": {
    who: "learner",
    body: Type.Object({ sentence: text(3000), word: Type.Optional(text(200)) }),
    reply: reply<{ id: number; sentence: SentenceRecord | null }>(),
  },
  /** One sentence, or all that are in a `passage`. 1: saved. */
  "/kq/seed/sentence/single/save": {
    who: "learner",
    body: Type.Object({
      enContent: text(20_000),
      word: Type.Optional(text(200)),
      passage: Type.Optional(Lines),
      autoSplit: Type.Optional(Type.Boolean()),
    }),
    reply: reply<1>(),
  },
  /** `id` is that of the saved copy. */
  "/kq/seed/sentence/remove": { who: "learner", body: Type.Object({ id: Id }), reply: reply<null>() },

  // Changes to a list of sentences.
  /** A familiarity or a meaning. 1: saved. */
  "/kq/seed/sentence/update/V2": {
    who: "learner",
    body: Type.Union([
      Type.Object({ ...namedSentence, ...sharedBy, familiarType: Type.Integer({ minimum: 0, maximum: 4 }) }),
      Type.Object({ ...namedSentence, cnContent: text(500) }),
    ]),
    reply: reply<1>(),
  },
  /** Puts what was typed in a sentence's place; without `enContent` behind the last one. */
  "/kq/seed/sentence/update": {
    who: "learner",
    body: Type.Object({ ...namedSentence, enContent: Type.Optional(text(3000)), ...typedSentences }),
    reply: reply<null>(),
  },
  "/kq/seed/sentence/book/unit/import": {
    who: "learner",
    body: Type.Object({ ...unit, ...typedSentences, requestId: Type.Optional(RequestId) }),
    reply: reply<null>(),
  },
  /**
   * `enContents`: the English of all sentences as the learner had them; when the list is another one by now, the change is
   * refused. `passage`: JSON list of their places, from 0, in the order in which they shall stand; one left out goes.
   */
  "/kq/seed/sentence/save": {
    who: "learner",
    body: Type.Object({ id: Id, passage: text(100_000), enContents: Type.Array(text(3000), { maxItems: 10_000 }) }),
    reply: reply<null>(),
  },
  /** Sentences by their places in the list, with the English that she saw there, to another unit of the same book. */
  "/kq/seed/sentence/move": {
    who: "learner",
    body: Type.Object({
      id: Id,
      moveIds: Type.Array(Type.Integer({ minimum: 0 }), { minItems: 1, maxItems: 10_000 }),
      enContents: Type.Array(text(3000), { minItems: 1, maxItems: 10_000 }),
      targetId: UnitKey,
    }),
    reply: reply<null>(),
  },
  /** `tagIdsSen`: JSON list of {unitId, unitName}, the units as they shall be. The contents of one that is left out move on. */
  "/kq/seed/sentence/book/unit/list/save": {
    who: "owner",
    body: Type.Object({ bookId: BookId, tagIdsSen: text(100_000) }),
    reply: reply<null>(),
  },

  /** The address of the finished file, as for a list of words. */
  "/kq/wordreview/sentence/export/pdf": {
    who: "learner",
    body: SentenceExportRequest,
    reply: reply<{ pdf: string }>(),
  },
  /** A photo as for words; its text, a paragraph each. */
  "/kq/seed/word/user/importimageword/V2": {
    who: "learner",
    body: Type.Object({ image: Type.String({ minLength: 1, maxLength: 7_900_000 }) }),
    reply: reply<{ list: string[] }>(),
    mostBytes: 8_000_000,
  },

  // Sentences that were read aloud.
  /** `scoreInfo`: JSON text of a `SentenceEvalScore`. */
  "/kq/seed/sentence/study/record/add": {
    who: "learner",
    body: Type.Object({
      scoreInfo: text(200_000),
      bookId: Type.Optional(BookId),
      sentence: Type.String({ minLength: 1, maxLength: 3000 }),
    }),
    reply: reply<null>(),
  },
  /** What was read aloud on a day. `userNo` as for the month of check-ins. */
  "/kq/wordreview/user/sentence/report": {
    who: "learner",
    body: Type.Object({ dateTag: DateTag, userNo: Type.Optional(text(40)) }),
    reply: reply<{ sentences: SentenceRecord[] }>(),
  },
} as const satisfies Record<string, Call>;
