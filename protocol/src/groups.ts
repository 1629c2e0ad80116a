import { Type } from "typebox";
import type { GroupTask } from "./records.ts";
import { type Call, Id, Nothing, reply, RequestId, text } from "./call.ts";

/** 0 official, 1 public, 2 private: a private group shows itself to its members alone. */
export type GroupType = 0 | 1 | 2;

/** A group in a list. `isMatch` above 0: it takes part in the points match, and `score` are its points. */
export type GroupEntry = {
  id: number;
  name: string;
  title: string;
  type: GroupType;
  /** By it others join; whom the group doesn't concern gets none of a private one. */
  groupCode: string;
  count: number;
  isMatch: number;
  score: number;
  /** In the square: she is a member. */
  inFlag?: boolean;
};

export type GroupRecord = {
  id: number;
  name: string;
  title: string;
  tag: string;
  type: GroupType;
  /** Joined by ",". */
  bookIds: string;
  groupCode: string;
  /** Who leads it, and who made it. */
  userNo: string;
  createUserNo: string;
  isMatch: number;
};

export type GroupMember = {
  userNo: string;
  userName: string;
  userHead: string;
  todayStudyCount: number;
  todayReviewCount: number;
  totalStudyCount: number;
  /** Points in the match: today's, or all of them. */
  score: number;
  /** What she has learned of the books that the leader made for the group. A school is too many to count. */
  ofGroupBooks?: number;
};

export type GroupDetail = {
  group: GroupRecord;
  users: GroupMember[];
  ownFlag: boolean;
  inFlag: boolean;
  /** How many words the leader's own books hold. */
  groupBookWords: number;
  /** How far a member is with them, when they were given as a task. */
  task?: GroupTask;
};
/** flag 1: answered right, -1: wrong. */
export type MemberWord = { word: string; flag: number };
export type MemberWords = { studyWords: MemberWord[]; reviewWords: MemberWord[] };
export type GroupBook = { id: string; bookName: string; pic: string; userNo: string };
export type GroupPostKind = "announcement" | "message";
export type GroupPost = { id: number; content: string; created_at: string };
export type GroupMatch = { url?: string; title?: string; content?: string; user?: string };

const count = reply<number>();
const name = Type.String({ minLength: 1, maxLength: 20 });
const title = Type.String({ minLength: 1, maxLength: 50 });
const BookIds = Type.String({ maxLength: 800, pattern: "^([0-9A-Za-z_:-]{1,70}(,[0-9A-Za-z_:-]{1,70}){0,9})?$" });
const type = Type.Union([Type.Literal(0), Type.Literal(1), Type.Literal(2)]);
const kind = Type.Union([Type.Literal("announcement"), Type.Literal("message")]);

/** Where a reply is a number, above 0 means done. */
export const groupCalls = {
  /** The square: groups that anybody may join, the liveliest first. */
  "/kq/seed/study/group/list/open": { who: "learner", body: Nothing, reply: reply<{ list: GroupEntry[] }>() },
  "/kq/seed/study/group/list/me": { who: "learner", body: Nothing, reply: reply<{ list: GroupEntry[] }>() },
  "/kq/seed/study/group/list/mine": { who: "learner", body: Nothing, reply: reply<{ list: GroupEntry[] }>() },
  "/kq/seed/study/group/ladder": { who: "learner", body: Nothing, reply: reply<{ list: GroupEntry[] }>() },
  /** Answers with the group's id. */
  "/kq/seed/study/group/add": {
    who: "learner",
    body: Type.Object({
      name,
      title,
      tag: text(20),
      type,
      delFlag: Type.Literal(0),
      bookIds: BookIds,
      requestId: Type.Optional(RequestId),
    }),
    reply: count,
  },
  /** `userName`: what the group shall call her. Answers with the group's id. */
  "/kq/seed/study/group/add/user": {
    who: "learner",
    body: Type.Object({ groupCode: text(40), userName: Type.Optional(Type.String({ maxLength: 10 })) }),
    reply: count,
  },
  /** Without a number she leaves the group herself; the leader takes others out. */
  "/kq/seed/study/group/remove/user": {
    who: "member",
    body: Type.Object({ groupId: Id, userNo: Type.Optional(text(40)) }),
    reply: count,
  },
  "/kq/seed/study/group/remove": { who: "leader", body: Type.Object({ groupId: Id }), reply: count },
  /** showAll 1: all that was ever learned, 2: today. */
  "/kq/seed/study/group/detail": {
    who: "guest",
    body: Type.Object({ groupId: Id, showAll: Type.Union([Type.Literal(1), Type.Literal(2)]) }),
    reply: reply<GroupDetail>(),
  },
  /** What a member did today. */
  "/kq/seed/study/group/detail/user": {
    who: "tutor",
    body: Type.Object({ userNo: text(40) }),
    reply: reply<MemberWords>(),
  },
  "/kq/seed/study/group/update": {
    who: "leader",
    body: Type.Object({ id: Id, name, title, type, bookIds: BookIds }),
    reply: count,
  },
  "/kq/seed/study/group/update/user": {
    who: "member",
    body: Type.Object({ groupId: Id, userName: Type.String({ minLength: 1, maxLength: 10 }) }),
    reply: count,
  },
  /** An offer to take part in the points match, when there is one. */
  "/kq/seed/study/group/match": { who: "learner", body: Nothing, reply: reply<GroupMatch>() },
  /** Twenty at most, the newest first; `before` is the last one that she has. */
  "/kq/seed/study/group/posts/list": {
    who: "member",
    body: Type.Object({ groupId: Id, kind, before: Type.Optional(Id) }),
    reply: reply<GroupPost[]>(),
  },
  "/kq/seed/study/group/posts/publish": {
    who: "leader",
    body: Type.Object({
      groupId: Id,
      kind,
      requestId: RequestId,
      content: Type.String({ minLength: 1, maxLength: 1000 }),
      allMembers: Type.Boolean(),
      recipients: Type.Array(text(40), { maxItems: 10_000 }),
    }),
    reply: reply<true>(),
  },
  /** Of the books that a group of hers, or one that is open to all, reads together. */
  "/kq/seed/word/book/ids": {
    who: "learner",
    body: Type.Object({ bookIds: BookIds }),
    reply: reply<{ list: GroupBook[] }>(),
  },
} as const satisfies Record<string, Call>;
