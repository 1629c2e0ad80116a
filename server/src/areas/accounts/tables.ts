import { sql } from "drizzle-orm";
import {
  type AnyPgColumn,
  boolean,
  customType,
  index,
  integer,
  jsonb,
  pgTable,
  primaryKey,
  serial,
  smallint,
  text,
  unique,
  uniqueIndex,
} from "drizzle-orm/pg-core";
import { moment } from "../../database/columns.ts";

const bytea = customType<{ data: Buffer }>({ dataType: () => "bytea" });

/** A learner. A sub-account has its main account and the slot "a" or "b"; its number is the main number and that letter. */
export const accounts = pgTable(
  "accounts",
  {
    id: serial().primaryKey(),
    userNo: text("user_no").notNull().unique(),
    mobile: text(),
    /** She is about to change her number: until a new one is bound, the old one still finds her. */
    mobileLeaves: boolean("mobile_leaves").notNull().default(false),
    openId: text("open_id").unique(),
    nickname: text().notNull().default(""),
    headPortrait: text("head_portrait").notNull().default(""),
    inviteCode: text("invite_code").unique(),
    /** Whose invitation brought her. */
    inviterId: integer("inviter_id").references((): AnyPgColumn => accounts.id, { onDelete: "set null" }),
    mainId: integer("main_id"),
    /** Her main account has switched this one off: it keeps what it learned, and nobody signs in to it. */
    isOff: boolean("is_off").notNull().default(false),
    slot: text(),
    createdAt: moment("created_at").notNull().defaultNow(),
  },
  (t) => [
    uniqueIndex("accounts_mobile")
      .on(t.mobile)
      .where(sql`main_id is null`),
    unique().on(t.mainId, t.slot),
    index("accounts_inviter").on(t.inviterId),
  ],
);

/** Whose row it is: it goes with the account. */
export const ofAccount = (name = "account_id") => integer(name).references(() => accounts.id, { onDelete: "cascade" });

/** Tokens are stored as hashes: who reads the table can't sign in with it. */
export const sessions = pgTable(
  "sessions",
  {
    id: serial().primaryKey(),
    accountId: ofAccount().notNull(),
    accessHash: text("access_hash").notNull().unique(),
    refreshHash: text("refresh_hash").notNull(),
    accessEnds: moment("access_ends").notNull(),
    refreshEnds: moment("refresh_ends").notNull(),
  },
  (t) => [index("sessions_refresh").on(t.refreshHash), index("sessions_account").on(t.accountId)],
);

export const loginCodes = pgTable(
  "login_codes",
  {
    id: serial().primaryKey(),
    mobile: text().notNull(),
    codeType: smallint("code_type").notNull(),
    codeHash: text("code_hash").notNull(),
    address: text().notNull(),
    tries: smallint().notNull().default(0),
    sentAt: moment("sent_at").notNull(),
    usedAt: moment("used_at"),
  },
  (t) => [index("login_codes_mobile").on(t.mobile, t.sentAt), index("login_codes_address").on(t.address, t.sentAt)],
);

/** Codes that are being tried, and those that were wrong: who guesses over many numbers is told by her address. */
export const codeTries = pgTable(
  "code_tries",
  {
    id: serial().primaryKey(),
    address: text().notNull(),
    mobile: text().notNull(),
    wrong: boolean().notNull().default(false),
    triedAt: moment("tried_at").notNull(),
  },
  (t) => [index("code_tries_address").on(t.address, t.triedAt)],
);

/** What was answered to a request with an id, so that a repeat gets the same and changes nothing. */
export const answeredRequests = pgTable(
  "answered_requests",
  {
    accountId: ofAccount().notNull(),
    path: text().notNull(),
    requestId: text("request_id").notNull(),
    reply: jsonb(),
    askedAt: moment("asked_at").notNull(),
  },
  (t) => [primaryKey({ columns: [t.accountId, t.path, t.requestId] }), index("answered_requests_asked").on(t.askedAt)],
);

export const feedback = pgTable("feedback", {
  id: serial().primaryKey(),
  accountId: ofAccount().notNull(),
  content: text().notNull(),
  sentAt: moment("sent_at").notNull(),
});

/** Who has asked for the help desk, by the ticket that the desk gets to see. */
export const contactTickets = pgTable("contact_tickets", {
  ticket: text().primaryKey(),
  accountId: ofAccount().notNull(),
  askedAt: moment("asked_at").notNull(),
});

/** Points for invitations that the desk has paid out. */
export const paidPoints = pgTable(
  "paid_points",
  {
    id: serial().primaryKey(),
    accountId: ofAccount().notNull(),
    points: integer().notNull(),
    paidAt: moment("paid_at").notNull(),
  },
  (t) => [index("paid_points_account").on(t.accountId)],
);

/** What learners wish for, with pictures that show what they mean. */
export const wishes = pgTable("wishes", {
  id: serial().primaryKey(),
  accountId: ofAccount().notNull(),
  content: text().notNull(),
  sentAt: moment("sent_at").notNull(),
});
/** Months in which a learner was asked for her wishes, and by which request. */
export const wishInvitations = pgTable(
  "wish_invitations",
  {
    accountId: ofAccount().notNull(),
    month: text().notNull(),
    requestId: text("request_id").notNull(),
  },
  (t) => [primaryKey({ columns: [t.accountId, t.month] })],
);
export const wishPictures = pgTable(
  "wish_pictures",
  {
    wishId: integer("wish_id")
      .notNull()
      .references(() => wishes.id, { onDelete: "cascade" }),
    position: smallint().notNull(),
    picture: bytea().notNull(),
  },
  (t) => [primaryKey({ columns: [t.wishId, t.position] })],
);
