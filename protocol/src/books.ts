import { Type, type Static } from "typebox";
import { BookId, Id, Ids, Nothing, reply, RequestId, sharedBy, text, type Call } from "./call.ts";
import { namedSentence, typedSentences } from "./sentences.ts";
import type { BookRecord, BookStatEntry, BookWordEntry, PersonalExamplesByWord, WordRow } from "./records.ts";

export type BookKind = "word" | "sentence";

/** A level with `hasChildren` 1 has its books by category, any other one in `booksList`. */
export type CatalogueLevel = {
  hasChildren: number;
  categoryNames: string[];
  booksMap: Record<string, BookRecord[]>;
  booksList: BookRecord[];
};
export type BookCatalogue = { levelNames: string[]; levelMap: Record<string, CatalogueLevel> };

export type BookLabel = { id: number; name: string };
export type BookLabelAssignment = { bookId: string; labelId: number; labelName: string };

/** A unit of a learner's own book, by its other name. */
export type UnitTag = { id: number; tag: string };
/** `userAdded` 1: the unit holds the word that was asked about. */
export type BookTags = { bookId: string; bookName: string; bookTags: (UnitTag & { userAdded: number })[] };

/** `sentenceCount` for kind "sentence". */
export type ManagedUnit = { id: number; name: string; wordCount: number; sentenceCount?: number };
export type UnitManageReply = {
  bookName: string;
  units: ManagedUnit[];
  /** The book has no unit yet. */
  needsFirstUnit: boolean;
  /** The unit to switch to: the one just created. */
  selectedUnitId?: number;
  /** "listWordOrder": the unit's entries; `id` is the `bookWordId`. */
  words?: { id: number; word: string }[];
};

export type BookUnitWords = {
  bookName: string;
  /** The names of all units, in order. */
  units: string[];
  /** The unit that `list` is. */
  unitName: string;
  hasPage: boolean;
  /** 2: the unit has a passage; 1: it has none. */
  hasPassage: number;
  list: BookWordEntry[];
};
export type BookTagWords = { bookName: string; tags: UnitTag[]; curTagId: number; list: BookWordEntry[] };

export type PreviewedWord = {
  /** As the dictionary has it. */
  word: string;
  /** "" for a word that the dictionary lacks. */
  trans: string;
  /** Only a new one can be imported: "unknown" to the dictionary, "present" in the unit, "twice" in the list. */
  state: "new" | "unknown" | "present" | "twice";
  /** What was written, where it is another form: "went" for go. */
  typed?: string;
  /** For an unknown one: the word that was probably meant. */
  meant?: string;
  /** That word is only a part of what was written, so the Chinese beside it isn't its meaning. */
  isPart?: boolean;
  /** The Chinese that stood beside it. Sent with the word it becomes the learner's own meaning: "go 去". */
  meaning?: string;
};
/** Both name the lines as they were sent; a word that the unit has already stands in neither. */
export type ImportedWords = { succ: string[]; failed: string[] };

/** One word of an exported list; colours are hex texts such as "#c2543f", "" for the plain one. */
export type WordExportRow = {
  letters: { letter: string; color: string }[];
  phonetics: { phonetic: string; color: string }[];
  translates: { translate: string };
  jiyi: string;
  enSentence: string;
  cnSentence: string;
};

const visible = (maxLength: number) => Type.String({ maxLength, pattern: "\\S" });
const UnitName = visible(20);
const BookName = visible(30);
/** Book-word ids: the entries, not the words. */
const EntryIds = Type.Array(Id, { minItems: 1, maxItems: 10_000 });
const Kind = Type.Union([Type.Literal("word"), Type.Literal("sentence")]);

const newWords = {
  bookId: BookId,
  /** An own book's unit; in a system book `unitName` says it. */
  tagId: Type.Optional(Id),
  unitName: Type.Optional(text(200)),
  /** Lines joined by "|", at most 500, each as it was written: numbers, phonetics, parts of speech and Chinese may stand around the words. */
  word: Type.String({ minLength: 1, maxLength: 60_000 }),
};

const newSentences = { bookId: BookId, unitId: Id, ...typedSentences };

const manage = { bookId: BookId, kind: Kind };

/** What is printed, and how. `columnType`: 1 list, 2 writing, 3 tracing, 4 cards, 5 review table. */
const WordExportRequest = Type.Object({
  columnType: Type.Integer(),
  /** "1" spelling, "2" phonetics, "3" meaning, "4" memory aid, "5" example. */
  detailType: Type.Optional(Type.String({ pattern: "^[1-5]{0,5}$" })),
  reviewDays: Type.Optional(Type.Number()),
  /** 1 colours syllables, 2 sounds. */
  wordType: Type.Optional(Type.Integer()),
  /** 1 short meanings, 2 full ones. */
  transDetailType: Type.Optional(Type.Integer()),
  /** Whose phonetics: British unless she has chosen American ones. */
  isIpaUK: Type.Optional(Type.Boolean()),
  pdfTitle: Type.Optional(text(200)),
  /** Paper is read like the screen: in traditional characters, when she has chosen those. */
  inTraditional: Type.Optional(Type.Boolean()),
  fontType: Type.Optional(Type.Integer()),
  wordIds: Type.Optional(Ids),
  /** The whole book instead of `wordIds`. */
  allBook: Type.Optional(Type.Boolean()),
  bookId: Type.Optional(BookId),
  ...sharedBy,
});

export type WordExportBody = Static<typeof WordExportRequest>;

const statistics = {
  who: "learner",
  body: Type.Object({ bookId: BookId }),
  reply: reply<{ list: BookStatEntry[] }>(),
} as const;

export const bookCalls = {
  // The catalogue and the learner's shelf.
  "/kq/seed/word/book/list": { who: "learner", body: Nothing, reply: reply<BookCatalogue>() },
  "/kq/seed/word/book/list/search": {
    who: "learner",
    body: Type.Object({ bookSearch: text(100) }),
    reply: reply<{ list: BookRecord[] }>(),
  },
  /** `isSys` 0: the books that she has taken, with the personal lists; 1: her own word books. */
  "/kq/seed/word/book/mine": {
    who: "learner",
    body: Type.Object({
      isSys: Type.Union([Type.Literal(0), Type.Literal(1)]),
      mainBookList: Type.Optional(Type.Boolean()),
    }),
    reply: reply<{ list: BookRecord[] }>(),
  },
  /** Takes the book and makes it the main one. */
  "/kq/seed/word/user/addbook": { who: "learner", body: Type.Object({ bookId: BookId }), reply: reply<null>() },
  /** Off the shelf; what she learned in it stays. */
  "/kq/seed/word/book/remove": { who: "learner", body: Type.Object({ bookId: BookId }), reply: reply<null>() },
  "/kq/seed/word/user/updateuserbook": {
    who: "owner",
    body: Type.Object({ bookId: BookId, bookName: BookName, isSys: Type.Optional(Type.Literal(1)) }),
    reply: reply<null>(),
  },
  "/kq/seed/word/user/selfbooks": {
    who: "learner",
    body: Nothing,
    reply: reply<{ list: { bookId: string; bookName: string }[] }>(),
  },
  "/kq/seed/word/book/units/v2/create-book": {
    who: "learner",
    body: Type.Object({ requestId: RequestId, bookName: BookName, kind: Kind }),
    reply: reply<{ bookId: string }>(),
  },
  /** Own books that wait for their first unit. */
  "/kq/seed/word/book/units/v2/pending": {
    who: "learner",
    body: Nothing,
    reply: reply<{ list: { kind: BookKind; bookId: string }[] }>(),
  },
  "/kq/seed/word/book/labels/list": {
    who: "learner",
    body: Nothing,
    reply: reply<{ labels: BookLabel[]; assignments: BookLabelAssignment[] }>(),
  },
  /** An empty name takes the label off; a label without books goes. */
  "/kq/seed/word/book/labels/set": {
    who: "owner",
    body: Type.Object({ bookId: BookId, labelName: text(20) }),
    reply: reply<{ bookId: string; labelId: number | null; labelName: string; labels: BookLabel[] }>(),
  },

  // From one account to another.
  "/kq/seed/word/book/share/generate": {
    who: "owner",
    body: Type.Object({ bookId: BookId }),
    reply: reply<{ code: string }>(),
  },
  "/kq/seed/word/book/share/redeem": {
    who: "learner",
    /** With a `requestId` a repeat gives the same copy. */
    body: Type.Object({ code: text(40), requestId: Type.Optional(RequestId) }),
    reply: reply<{ bookId: string; kind: BookKind }>(),
  },
  "/kq/seed/word/book/share/sync": {
    who: "owner",
    body: Type.Object({
      bookId: BookId,
      slot: Type.Union([Type.Literal("A"), Type.Literal("B")]),
      requestId: RequestId,
    }),
    reply: reply<null>(),
  },

  // Units and their words. A unit always comes whole.
  /** A system book's unit by name; "" is where the learner stands. */
  "/kq/seed/word/book/units/v2": {
    who: "learner",
    body: Type.Object({
      bookId: BookId,
      unitName: Type.Optional(text(200)),
      isWordBook: Type.Optional(Id),
      /** As `userNo` elsewhere. */
      shareUserNo: Type.Optional(text(40)),
    }),
    reply: reply<BookUnitWords>(),
  },
  /** An own or a shared book's unit by id; without one, the first. */
  "/kq/seed/word/book/tags/v3": {
    who: "learner",
    body: Type.Object({ bookId: BookId, tagId: Type.Optional(Id), ...sharedBy }),
    reply: reply<BookTagWords>(),
  },
  "/kq/seed/word/book/unit/detail/v2": {
    who: "learner",
    body: Type.Object({ bookId: BookId, unitName: Type.Optional(text(200)), tagId: Type.Optional(Id), ...sharedBy }),
    reply: reply<{
      list: BookWordEntry[];
      /** In the book's order. */
      units: { id: number; name: string }[];
      /** The number of the unit that `list` is, as text; it may be sent as `unitName` too. */
      unitName: string;
      personalExamplesByWordId: PersonalExamplesByWord;
    }>(),
  },
  "/kq/seed/word/book/tagList/v2": {
    who: "learner",
    body: Type.Object({ bookId: BookId, ...sharedBy }),
    reply: reply<{ tags: UnitTag[] }>(),
  },
  /** `tagIds`: JSON list of {id, tag}, the book's units as they shall be: order, names, new ones. The words of one that is left out move on. */
  "/kq/seed/word/book/tagList/save": {
    who: "owner",
    body: Type.Object({ bookId: BookId, tagIds: text(100_000) }),
    reply: reply<null>(),
  },
  "/kq/seed/word/user/tags": { who: "learner", body: Nothing, reply: reply<{ list: UnitTag[] }>() },
  "/kq/seed/word/user/tags/add": { who: "learner", body: Type.Object({ tag: UnitName }), reply: reply<null>() },
  /** Where a word can be filed: the favourites (book "0") and every own word book. */
  "/kq/seed/word/user/selfbooktags": {
    who: "learner",
    body: Type.Object({ wordId: Id }),
    reply: reply<{ list: BookTags[] }>(),
  },
  /** In book "0" this switches the favourite, and `res` is 1 when the word is one now. */
  "/kq/seed/word/user/addbookword": {
    who: "learner",
    body: Type.Object({
      bookId: BookId,
      wordId: Id,
      word: Type.Optional(text(200)),
      tagId: Type.Optional(Id),
      /** For the favourites: 1 puts it in, 2 takes it out. Without it the word changes sides. */
      collect: Type.Optional(Type.Union([Type.Literal(1), Type.Literal(2)])),
    }),
    reply: reply<{ res: number }>(),
  },
  "/kq/seed/word/book/units/v2/manage": {
    who: "owner",
    body: Type.Union([
      /** Only the list. */
      Type.Object({ ...manage, action: Type.Optional(Type.Null()) }),
      Type.Object({ ...manage, action: Type.Literal("create"), name: UnitName, requestId: Type.Optional(RequestId) }),
      Type.Object({ ...manage, action: Type.Literal("rename"), unitId: Id, name: UnitName }),
      Type.Object({ ...manage, action: Type.Literal("reorder"), unitIds: Type.Array(Id, { maxItems: 1_000 }) }),
      /** The unit's contents go to the target. */
      Type.Object({ ...manage, action: Type.Literal("remove"), unitId: Id, targetUnitId: Id }),
      Type.Object({ ...manage, action: Type.Literal("moveContents"), targetUnitId: Id, contentIds: EntryIds }),
      /** Sentences, by their places in the list `contentId` and the English that she saw there. */
      Type.Object({
        ...manage,
        action: Type.Literal("moveContents"),
        targetUnitId: Id,
        contentId: Id,
        sentences: Type.Array(Type.Object({ index: Type.Integer({ minimum: 0 }), enContent: text(3000) }), {
          minItems: 1,
          maxItems: 10_000,
        }),
      }),
      Type.Object({ ...manage, action: Type.Literal("listWordOrder"), unitId: Id }),
      /** Refused when `previousIds` isn't the order that stands. */
      Type.Object({
        ...manage,
        action: Type.Literal("reorderWords"),
        unitId: Id,
        previousIds: EntryIds,
        contentIds: EntryIds,
      }),
    ]),
    reply: reply<UnitManageReply>(),
  },
  /** Every word of a book, also of the two personal lists. */
  "/kq/seed/word/book/word/list/v2": {
    who: "learner",
    body: Type.Object({ bookId: BookId, ...sharedBy }),
    reply: reply<{ list: BookWordEntry[] }>(),
  },
  /** One row for each id, in the order asked; with `dictionaryOnly` without the learner's own marks. */
  "/kq/seed/word/book/word/list/ids": {
    who: "learner",
    body: Type.Object({ bookId: Type.Optional(BookId), wordIds: Ids, dictionaryOnly: Type.Optional(Type.Boolean()) }),
    reply: reply<{ list: WordRow[] }>(),
  },

  // What a book's words are made of. Without a book, the learner's main book.
  "/kq/seed/word/detail/phonetic/book": statistics,
  "/kq/seed/word/detail/zrpd/book": statistics,
  "/kq/seed/word/detail/prefix/book": statistics,

  // Words that a learner puts into a book: into her own, or beside the words of a system book, where she alone sees them.
  "/kq/seed/word/user/removenewword": {
    who: "learner",
    body: Type.Object({ bookWordId: Type.Optional(Id), bookWordIds: Type.Optional(Ids) }),
    reply: reply<null>(),
  },
  /** Another spelling for an entry. */
  "/kq/seed/word/user/changenewword": {
    who: "learner",
    body: Type.Object({ bookId: BookId, bookWordId: Id, word: visible(100) }),
    reply: reply<{ succ: boolean; word: BookWordEntry | null }>(),
  },
  /** Files words under a unit of `bookId`. */
  "/kq/seed/word/user/tag/batch": {
    who: "owner",
    body: Type.Object({ wordIds: Ids, bookId: BookId, tagId: Id }),
    reply: reply<null>(),
  },
  "/kq/seed/word/user/importnewword/pre": {
    who: "learner",
    body: Type.Object(newWords),
    reply: reply<{ list: PreviewedWord[] }>(),
  },
  "/kq/seed/word/user/importnewword": { who: "learner", body: Type.Object(newWords), reply: reply<ImportedWords>() },
  /** The same two steps for an own book, whose unit may be called by either name. */
  "/kq/seed/word/book/units/v2/contents": {
    who: "owner",
    body: Type.Union([
      Type.Object({
        operation: Type.Union([Type.Literal("previewWords"), Type.Literal("importWords")]),
        ...newWords,
        unitId: Type.Optional(Id),
      }),
      /** As the sentence calls `book/unit/import` and `update`. */
      Type.Object({
        operation: Type.Literal("importSentences"),
        ...newSentences,
        requestId: Type.Optional(RequestId),
      }),
      Type.Object({
        operation: Type.Literal("updateSentences"),
        ...newSentences,
        ...namedSentence,
        enContent: Type.Optional(text(3000)),
      }),
    ]),
    reply: reply<{ list?: PreviewedWord[] } & Partial<ImportedWords>>(),
  },
  /** A photo as Base64, with or without a data-URL's beginning. */
  "/kq/seed/word/user/importimageword": {
    who: "learner",
    body: Type.Object({ image: Type.String({ minLength: 1, maxLength: 7_900_000 }) }),
    reply: reply<{ list: string[] }>(),
    mostBytes: 8_000_000,
  },

  // A word list on paper.
  "/kq/wordreview/word/export/data": {
    who: "learner",
    body: WordExportRequest,
    reply: reply<{ words: WordExportRow[] }>(),
  },
  /** The address of the finished file. It serves this learner's download and is gone some minutes later. */
  "/kq/wordreview/word/export/pdf": { who: "learner", body: WordExportRequest, reply: reply<{ pdf: string }>() },
} as const satisfies Record<string, Call>;
