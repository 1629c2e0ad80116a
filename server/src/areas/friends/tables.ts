import type { SocialLayout } from "@velmo/protocol";
import { sql } from "drizzle-orm";
import { boolean, index, integer, jsonb, pgTable, primaryKey, text } from "drizzle-orm/pg-core";
import { moment } from "../../database/columns.ts";
import { accounts, ofAccount } from "../accounts/tables.ts";

const account = (name?: string) => ofAccount(name).notNull();

/** Where others find a learner's duck: the code that she hands on, and how his room looks, once her phone has told. */
export const petHomes = pgTable("pet_homes", {
  accountId: account().primaryKey(),
  code: text().notNull().unique(),
  layout: jsonb().$type<SocialLayout>(),
});

/**
 * What the other one is to a learner. A friendship and a request stand here twice, once for each side; "closed" only for
 * her who wants no more requests from that side.
 */
export const petFriends = pgTable(
  "pet_friends",
  {
    accountId: account(),
    friendId: account("friend_id"),
    state: text().$type<"friend" | "incoming" | "waiting" | "closed">().notNull(),
    since: moment("since").notNull(),
  },
  (t) => [primaryKey({ columns: [t.accountId, t.friendId] }), index("pet_friends_friend").on(t.friendId)],
);

/** Ducks that are in the room of another one, and when their learners' phones last said so. */
export const petVisits = pgTable(
  "pet_visits",
  {
    guestId: account("guest_id").primaryKey(),
    /** Whose room it is. */
    accountId: account(),
    since: moment("since").notNull(),
    seenAt: moment("seen_at").notNull(),
    /** What the duck of the room was treated to last. */
    gave: text(),
    gaveAt: moment("gave_at"),
  },
  (t) => [index("pet_visits_host").on(t.accountId)],
);

export const petLikes = pgTable(
  "pet_likes",
  {
    /** Whose duck or room it is. */
    accountId: account(),
    kind: text().$type<"pet" | "room">().notNull(),
    fanId: account("fan_id"),
  },
  (t) => [primaryKey({ columns: [t.accountId, t.kind, t.fanId] }), index("pet_likes_fan").on(t.fanId)],
);

/** New learners who came by a friend's code: both were rewarded for it, once. */
export const petReferrals = pgTable(
  "pet_referrals",
  {
    accountId: account().primaryKey(),
    inviterId: integer("inviter_id").references(() => accounts.id, { onDelete: "set null" }),
    at: moment("at").notNull(),
    /** Whether the inviter has heard of her coins. */
    isTold: boolean("is_told").notNull().default(true),
  },
  (t) => [
    index("pet_referrals_news")
      .on(t.inviterId)
      .where(sql`not is_told`),
  ],
);
