import { boolean, index, integer, pgTable, primaryKey, serial, smallint, text } from "drizzle-orm/pg-core";
import type { GroupPostKind, GroupType } from "@velmo/protocol";
import { ofAccount } from "../accounts/tables.ts";
import { moment } from "../../database/columns.ts";

const account = (name: string) => ofAccount(name).notNull();
const group = () =>
  integer("group_id")
    .notNull()
    .references(() => studyGroups.id, { onDelete: "cascade" });

/** A group goes with its leader: nobody else could look after it. Official groups and the match are set by hand. */
export const studyGroups = pgTable(
  "study_groups",
  {
    id: serial().primaryKey(),
    name: text().notNull(),
    /** What it is about. */
    title: text().notNull(),
    tag: text().notNull().default(""),
    type: smallint().$type<GroupType>().notNull(),
    /** Anybody could walk in before it became private. */
    wasOpen: boolean("was_open").notNull().default(false),
    code: text().notNull().unique(),
    leaderId: account("leader_id"),
    createUserNo: text("create_user_no").notNull(),
    isMatch: boolean("is_match").notNull().default(false),
    createdAt: moment("created_at").notNull(),
  },
  (t) => [index("study_groups_leader").on(t.leaderId)],
);

/** System books and the leader's own, in the order of her choice. */
export const groupBooks = pgTable(
  "group_books",
  { groupId: group(), bookId: text("book_id").notNull(), position: smallint().notNull() },
  (t) => [primaryKey({ columns: [t.groupId, t.bookId] }), index("group_books_book").on(t.bookId)],
);

/** `name` is what she is called in this group. */
export const groupMembers = pgTable(
  "group_members",
  {
    groupId: group(),
    accountId: account("account_id"),
    name: text().notNull(),
    joinedAt: moment("joined_at").notNull(),
    /** The newest task that she has looked at. */
    seenPost: integer("seen_post").notNull().default(0),
    /** And the newest message. */
    seenMessage: integer("seen_message").notNull().default(0),
  },
  (t) => [primaryKey({ columns: [t.groupId, t.accountId] }), index("group_members_account").on(t.accountId)],
);

export const groupPosts = pgTable(
  "group_posts",
  {
    id: serial().primaryKey(),
    groupId: group(),
    kind: text().$type<GroupPostKind>().notNull(),
    content: text().notNull(),
    allMembers: boolean("all_members").notNull(),
    createdAt: moment("created_at").notNull(),
  },
  (t) => [index("group_posts_newest").on(t.groupId, t.kind, t.id)],
);

/** Of a message that isn't for everybody. */
export const groupPostRecipients = pgTable(
  "group_post_recipients",
  {
    postId: integer("post_id")
      .notNull()
      .references(() => groupPosts.id, { onDelete: "cascade" }),
    accountId: account("account_id"),
  },
  (t) => [primaryKey({ columns: [t.postId, t.accountId] })],
);

/** What the page of groups offers between two study days. Nobody but the people who run the server writes here. */
export const groupMatches = pgTable("group_matches", {
  id: serial().primaryKey(),
  url: text().notNull(),
  title: text().notNull(),
  content: text().notNull(),
  note: text().notNull().default(""),
  firstDay: text("first_day").notNull(),
  lastDay: text("last_day").notNull(),
});

/**
 * How many words a learner knew when `day` began, counted once for that day: a ranking of five thousand would
 * otherwise count millions of words at each look. What is learned today is counted live.
 */
export const studyTotals = pgTable("study_totals", {
  accountId: ofAccount().primaryKey(),
  day: text().notNull(),
  words: integer().notNull(),
});
