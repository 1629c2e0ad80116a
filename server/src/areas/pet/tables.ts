import { index, integer, pgTable, primaryKey, real, smallint, text } from "drizzle-orm/pg-core";
import { moment } from "../../database/columns.ts";
import { ofAccount } from "../accounts/tables.ts";

/** Each learner's own duck, from the moment she first looks for him. His coins are hers, and stand in the ledger. */
export const pets = pgTable(
  "pets",
  {
    accountId: ofAccount().primaryKey(),
    roomName: text("room_name").notNull().default("Zolu的小屋"),
    /** The study day on which he came; days before it don't make him grow. */
    bornOn: text("born_on").notNull(),
    level: integer().notNull().default(1),
    /** Days of study that he has grown by. */
    checkIns: integer("check_ins").notNull().default(0),
    /** Points from being fed, played with and touched. */
    carePoints: integer("care_points").notNull().default(0),
    /** Given for new levels, and not yet told. */
    levelReward: integer("level_reward").notNull().default(0),
    freeFood: smallint("free_food").notNull(),
    freePlay: smallint("free_play").notNull(),
    /** As they were at `caredAt`; what they are now follows from the time since. */
    stamina: real().notNull(),
    mood: real().notNull(),
    satiety: real().notNull(),
    hydration: real().notNull(),
    caredAt: moment("cared_at").notNull(),
    careRevision: integer("care_revision").notNull().default(1),
    /** Blind boxes since the last one with a hidden prize. */
    plainBoxes: integer("plain_boxes").notNull().default(0),
  },
  (t) => [index("pets_board").on(t.level, t.checkIns, t.accountId)],
);

/** Things that are hers for good. */
export const petThings = pgTable(
  "pet_things",
  { accountId: ofAccount().notNull(), item: text().notNull(), at: moment("at").notNull() },
  (t) => [primaryKey({ columns: [t.accountId, t.item] })],
);

/** Things that are used up. */
export const petStock = pgTable(
  "pet_stock",
  { accountId: ofAccount().notNull(), item: text().notNull(), count: integer().notNull() },
  (t) => [primaryKey({ columns: [t.accountId, t.item] })],
);

/** What was done with him on a day, and how often. His diary and her medals are read from here. */
export const petDeeds = pgTable(
  "pet_deeds",
  {
    accountId: ofAccount().notNull(),
    day: text().notNull(),
    kind: text().notNull(),
    item: text().notNull(),
    count: integer().notNull().default(1),
    /** The first time on that day. */
    at: moment("at").notNull(),
  },
  (t) => [primaryKey({ columns: [t.accountId, t.day, t.kind, t.item] })],
);

/** The plots of her yard in which a tree stands. */
export const petTrees = pgTable("pet_trees", { accountId: ofAccount().notNull(), plot: smallint().notNull() }, (t) => [
  primaryKey({ columns: [t.accountId, t.plot] }),
]);
