import { Type, type TSchema } from "typebox";

/**
 * Who may make a call.
 * "visitor" needs no login and looks at no token, not even an expired one,
 * "anybody" needs no login (a signed-in learner is known all the same),
 * "learner" needs one,
 * "owner" is the learner who made the book that the body names as `bookId`,
 * "leader" and "member" belong to the study group that it names as `groupId` or `id`; the leader is a member too,
 * "guest" may look at that group: it is open to all, or she is in it,
 * "tutor" leads a group to which the learner belongs whom the body names as `userNo`.
 */
export type Who = "visitor" | "anybody" | "learner" | "owner" | "leader" | "member" | "guest" | "tutor";

export type Call = {
  /** Every other call is a POST. A GET has neither a body nor a query. */
  method?: "GET";
  who: Who;
  /**
   * Whose things it may change besides the learner's own: those of a friend (in a race: of whoever plays), or of
   * anybody, such as her likes. Every other call leaves them as they are.
   */
  touches?: "friend" | "anybody";
  body: TSchema;
  reply: unknown;
  /** For pictures and long recordings; three million are enough for everything else. */
  mostBytes?: number;
};

/** The reply's type travels with the call; nothing of it exists at run time. */
export function reply<R>(): R {
  return undefined as R;
}

/** A text of at most so many characters. Every text in a body has its limit here. */
export const text = (maxLength: number) => Type.String({ maxLength });

/** One id, as a number or as its digits: pages pass on what stood in their address. */
export const Id = Type.Union([Type.Integer({ minimum: 0 }), Type.String({ pattern: "^[0-9]{1,15}$" })]);

/** A book: digits for a system book, "zj…" for a learner's own, "personal:…" for the two personal lists, "0" for the favourites, "" for the current one. */
export const BookId = Type.Union([
  Type.Integer({ minimum: 0 }),
  Type.String({ pattern: "^([0-9]{0,15}|zj[0-9A-Za-z_-]{1,60}|personal:(collection|mistakes))$" }),
]);

/**
 * The owner's number, as a share card carries it beside the book's id. Only who knows both may look into a book
 * that isn't her own; a main account may look into those of its sub-accounts.
 */
export const sharedBy = { userNo: Type.Optional(text(40)) };

/** Word ids joined by "|"; a word without an id leaves a gap. Ten thousand ids are the longest list that a page hands on. */
export const Ids = Type.String({ maxLength: 120_000, pattern: "^[|,]*([0-9]{1,15}([|,]+|$))*$" });

/** The key under which a repeated request is known; made on the phone, kept for every retry. */
export const RequestId = Type.String({ minLength: 1, maxLength: 100 });

/** A day as "20260302" or "2026-03-02"; "" is today. */
export const DateTag = Type.String({
  pattern: "^(20[0-9]{2}-?(0[1-9]|1[0-2])-?(0[1-9]|[12][0-9]|3[01]))?$",
});

export const Page = {
  pageNum: Type.Optional(Type.Integer({ minimum: 1, maximum: 100_000 })),
  pageSize: Type.Optional(Type.Integer({ minimum: 1, maximum: 10_000 })),
};

/** A call without a body of its own. */
export const Nothing = Type.Object({});
