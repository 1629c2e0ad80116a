import { Type } from "typebox";
import { BookId, Id, Ids, Page, reply, sharedBy, text, type Call } from "./call.ts";
import type {
  WordFamiliarity,
  PersonalExamples,
  PersonalExamplesByWord,
  QuestionDetail,
  RelatedWord,
  WordBrief,
  WordRecord,
} from "./records.ts";

/** `bookWords` stand in the book that was named, or else in the learner's main book. */
export type RelatedWordsReply = { bookWords: RelatedWord[]; otherBookWords: RelatedWord[] };

/** `id` is 0 for a word that the dictionary lacks; `unitId` is the unit's name in a system book. */
export type SearchHit = {
  id: number;
  wordId: number;
  bookWordId: number;
  word: string;
  /** JSON list of texts. */
  wordExplain: string;
  unitId: string;
  tagId: number;
};

/** A symbol of the phonetic alphabet and its group. */
export type PhoneticIndexItem = { phonetic: string; phoneticType2: "单元音" | "双元音" | "清辅音" | "浊辅音" };

export type WordsWithExamples = { list: WordRecord[]; personalExamplesByWordId: PersonalExamplesByWord };

const Flag = Type.Union([Type.Literal(0), Type.Literal(1)]);
const FamiliarityCode = Type.Unsafe<WordFamiliarity>(Type.Integer({ minimum: 0, maximum: 4 }));
const Sentence = Type.String({ minLength: 1, maxLength: 500, pattern: "\\S" });
const CustomId = Type.String({ minLength: 1, maxLength: 100 });

/** Several words at once: as many as one page of a game or a report needs. */
const listBody = { wordIds: Ids, review: Type.Optional(Type.Integer({ minimum: 0 })) };

const relatedBody = { wordId: Id, bookId: Type.Optional(BookId) };

export const wordCalls = {
  /** The full records of one spelling, or of several joined by "|"; an inflected form finds its headword. */
  "/kq/seed/word/info": {
    who: "anybody",
    body: Type.Object({ letter: text(20_000) }),
    reply: reply<WordsWithExamples>(),
  },
  /** The quick card. `detail` is null for a word that nobody knows. */
  "/kq/seed/word/word/simple": {
    who: "anybody",
    body: Type.Object({ letter: text(5_000) }),
    reply: reply<{ detail: WordBrief | null }>(),
  },
  /** One record, or an empty list. */
  "/kq/seed/word/detail/id": {
    who: "anybody",
    body: Type.Object({ wordIds: Id, advance: Type.Optional(Type.Boolean()) }),
    reply: reply<{ list: WordRecord[] }>(),
  },
  /** A word with its question. Wrong options come from `wordIds` when they are given. */
  "/kq/seed/word/detail/id/v2": {
    who: "learner",
    body: Type.Object({ wordId: Id, wordIds: Type.Optional(Ids) }),
    reply: reply<{ wordInfo: QuestionDetail | null; personalExamplesByWordId: PersonalExamplesByWord }>(),
  },
  /** The three lists answer in the order asked; without `wordIds`, `review` 1 gives the words that are due. */
  "/kq/seed/word/detail/ids/v2": {
    who: "learner",
    body: Type.Object(listBody),
    reply: reply<WordsWithExamples>(),
  },
  "/kq/seed/word/detail/ids/v3": {
    who: "anybody",
    body: Type.Object({
      ...listBody,
      curBook: Type.Optional(Type.Boolean()),
      bookId: Type.Optional(BookId),
      /** Only the words that an exercise with a sentence can ask. */
      having: Type.Optional(Type.Literal("sentence")),
    }),
    reply: reply<{ list: WordRecord[] }>(),
  },
  "/kq/seed/word/detail/ids/v4": {
    who: "learner",
    body: Type.Object(listBody),
    reply: reply<{ list: WordRecord[] }>(),
  },
  /** Words that share an affix: type 0 prefix, 1 stem, 2 suffix. */
  "/kq/seed/word/detail/prefix/id": {
    who: "anybody",
    body: Type.Object({
      ...relatedBody,
      searchPrefixKey: text(60),
      searchPrefixType: Type.Union([Type.Literal(0), Type.Literal(1), Type.Literal(2)]),
    }),
    reply: reply<RelatedWordsReply>(),
  },
  /** Words in which the same letters make the same sound, such as "eɪ+a-e". */
  "/kq/seed/word/detail/zrpd/id": {
    who: "anybody",
    body: Type.Object({ ...relatedBody, searchZrpdKey: text(60) }),
    reply: reply<RelatedWordsReply>(),
  },
  "/kq/seed/word/detail/phonetic/id": {
    who: "anybody",
    body: Type.Object({ ...relatedBody, searchPhoneticKey: text(60) }),
    reply: reply<RelatedWordsReply>(),
  },
  /** The sounds of British English, in the order in which they are taught. */
  "/kq/seed/word/index": {
    who: "anybody",
    body: Type.Object({ phoneticType: Type.Optional(Type.Literal(1)) }),
    reply: reply<{ list: PhoneticIndexItem[] }>(),
  },
  /** In all books and the dictionary, or in the one that `bookId` names. */
  "/kq/seed/word/searchword/v2": {
    who: "learner",
    body: Type.Object({
      ...Page,
      bookId: Type.Optional(BookId),
      word: text(200),
      type: Type.Optional(Flag),
      ...sharedBy,
    }),
    reply: reply<{ list: SearchHit[] }>(),
  },
  /** The learner opened a word that she had searched. */
  "/kq/seed/word/user/word/search/record": {
    who: "learner",
    body: Type.Object({ word: text(200), newType: Type.Optional(Flag) }),
    reply: reply<null>(),
  },
  /**
   * One change to a word: a favourite (`collect` 1 add, 2 remove) or a familiarity (`type`).
   * `studyFlag` 1 with `type` 0 says only that the word was looked at, and changes nothing.
   */
  "/kq/seed/word/user/addword/v2": {
    who: "learner",
    body: Type.Object({
      wordId: Id,
      word: Type.Optional(text(200)),
      bookId: Type.Optional(BookId),
      unitName: Type.Optional(text(200)),
      studyFlag: Type.Optional(Flag),
      collect: Type.Optional(Type.Union([Type.Literal(1), Type.Literal(2)])),
      type: Type.Optional(FamiliarityCode),
      wordNo: Type.Optional(Type.Union([Id, Type.Literal(""), Type.Null()])),
    }),
    reply: reply<{ wordNo: number }>(),
  },
  /** The learner's own meaning: a JSON list of lines; "" brings the dictionary's back. */
  "/kq/seed/word/user/addword": {
    who: "learner",
    body: Type.Object({
      wordId: Id,
      bookId: Type.Optional(BookId),
      unitName: Type.Optional(text(200)),
      changeTrans: Type.Literal(1),
      trans: text(2_000),
    }),
    reply: reply<null>(),
  },
  /** `res` is 1 when all of them are favourites now. */
  "/kq/seed/word/user/collect/words": {
    who: "learner",
    body: Type.Object({ wordIds: Ids }),
    reply: reply<{ successIds: number[]; failedIds: number[]; res: number }>(),
  },
  /** 2 marks the words as 很熟; 3 takes that mark away again. */
  "/kq/seed/word/user/familiar/batch": {
    who: "learner",
    body: Type.Object({
      wordIds: Ids,
      bookId: Type.Optional(BookId),
      type: Type.Union([Type.Literal(2), Type.Literal(3)]),
    }),
    reply: reply<null>(),
  },
  "/kq/seed/word/personal-examples/detail": {
    who: "learner",
    body: Type.Object({ wordIds: Id, advance: Type.Optional(Type.Boolean()) }),
    reply: reply<WordsWithExamples>(),
  },
  /** Answers all of the word's own examples as they stand afterwards. */
  "/kq/seed/word/personal-examples/update": {
    who: "learner",
    body: Type.Union([
      Type.Object({
        wordId: Id,
        action: Type.Union([Type.Literal("add"), Type.Literal("edit")]),
        customId: CustomId,
        sentence: Sentence,
        meaning: Sentence,
        pin: Type.Optional(Type.Boolean()),
      }),
      Type.Object({
        wordId: Id,
        action: Type.Union([Type.Literal("delete"), Type.Literal("pinCustom")]),
        customId: CustomId,
      }),
      Type.Object({ wordId: Id, action: Type.Literal("pinSystem"), sentence: text(2_000), meaning: text(2_000) }),
    ]),
    reply: reply<PersonalExamples>(),
  },
  /** The reply itself is the address of the spoken text. */
  "/kq/seed/sentence/audio/url": {
    who: "anybody",
    body: Type.Object({ audioType: Type.Optional(text(10)), q: text(1_000), roleName: Type.Optional(text(100)) }),
    reply: reply<string>(),
  },
} as const satisfies Record<string, Call>;
