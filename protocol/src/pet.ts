import { Type, type Static } from "typebox";
import { Nothing, reply, RequestId, text, type Call } from "./call.ts";

/*
 * Zolu and his room: what he is, what he has, what is done with him. His friends stand in petFriends.ts, the word races
 * in petRaces.ts. The pet tab passes each of these calls on for the room's page (petBridge.ts).
 */

/** Where he stands on his way from the egg: texts of the room's page follow from it. */
export type PetPhase =
  "EGG_WAIT" | "EGG_CHECK_IN" | "CARE_TASKS" | "CARE_WAIT" | "CARE_CHECK_IN" | "CARE_CHECKED_IN" | "GROWN";
export type PetGrowth = {
  /** 1 is the egg, 2 the hatchling, from 3 on he is grown up. */
  level: number;
  points: number;
  nextLevelAt: number;
  levelStart: number;
  phase: PetPhase;
  ageDays: number;
  checkedInToday?: boolean;
  daysToTransform?: number;
  /** When the room should be asked for again. */
  refreshAfterMs?: number;
};
/** His meters, 0 to 100. A higher revision is the newer record. */
export type PetCare = { stamina: number; mood: number; hydration: number; satiety: number; revision: number };
export type CareGains = Partial<Omit<PetCare, "revision">>;

export type ShopProduct = {
  id: string;
  slot: string;
  name?: string;
  price: number;
  /** His level from which on it is sold. */
  level: number;
  /** A new learner's free goes pay for it. */
  starter: boolean;
  /** The thing that brings this one; nobody buys it alone. */
  bundle?: string;
  /** Used up, and counted in `inventory`. */
  consumable: boolean;
};
export type BlindBoxOffer = {
  price: number;
  hiddenBasisPoints: number;
  poolSize: number;
  /** How many more she may open today. */
  leftToday?: number;
};

/** The server's record, and the only truth about coins, things, growth and care. */
export type RoomState = {
  /** The same text on every reply: names of what the page keeps are made of it. */
  account: string;
  guest?: false;
  coins: number;
  owned: string[];
  prices: Record<string, number>;
  roomName: string;
  growth: PetGrowth;
  care: PetCare;
  /** Free goes that are left, by slot. */
  starter: { food: number; play: number };
  inventory: Record<string, number>;
  included?: string[];
  products: ShopProduct[];
  blindBox?: BlindBoxOffer;
  todayStudyCoins: number;
  checkInReward?: { amount: number; received: boolean; day: string };
  /** Only in the reply that gives the coins for a new level. */
  levelReward?: number;
  friendReferralEntryVisible?: boolean;
};
/** What a visitor sees of the shop; it also stands for the room of somebody who isn't signed in. */
export type GuestRoom = { guest: true; products: ShopProduct[]; blindBox?: BlindBoxOffer };

/** Why a go wasn't taken, and nothing paid. */
export type UseReason =
  | "INSUFFICIENT_COINS"
  | "PRICE_CHANGED"
  | "OUT_OF_STOCK"
  | "ITEM_UNAVAILABLE"
  | "LOW_STAMINA"
  | "EGG_WAIT"
  | "ROD_REQUIRED"
  | "ACTION_LOCKED";
export type UseReply = RoomState & { used: boolean; useReason?: UseReason; careGains?: CareGains };
export type DrawReply = RoomState & {
  prize: { id: string; name: string; slot: string; hidden: boolean; quantity: number };
};

export type ActivityKind = "visit" | "touch" | "outfit" | "furniture" | "milestone";
export type ActivityReply = {
  eventId: string;
  growth?: PetGrowth;
  care?: PetCare;
  careGains?: CareGains;
  /** Above 0 when something new was worn for the first time; it stands in place of the mood in `careGains`. */
  outfitMood?: number;
};

export type DiaryEvent = {
  kind: "feed" | "play" | "touch" | "milestone" | "level" | "win" | "outfit" | "furniture" | "purchase" | "blind_box";
  item: string;
  count: number;
};
/** `date` is "2026-12-25", as the learner lives it. */
export type DiaryDay = { date: string; events: DiaryEvent[]; chatSummaries: string[] };
export type DiaryReply = {
  entries: DiaryDay[];
  /** Leads to the next older page; "" at the end. */
  nextBefore: string;
};

/** What she has told Zolu of herself. Her phone keeps it for him; the server doesn't. */
export const ToldToPet = Type.Object({
  herName: Type.Optional(text(20)),
  petName: Type.Optional(text(20)),
  /** Her own pet is ill, lost or dead. */
  petIsMissed: Type.Optional(Type.Boolean()),
  herLikes: Type.Optional(text(20)),
});
export type ToldToPet = Static<typeof ToldToPet>;

export type PetChatReply = {
  reply: string;
  /** What he knows of her now, in place of what was sent. */
  knows?: ToldToPet;
  /** An MP3 as base64, when it was there at once. */
  audio?: string;
  /** Where it can be heard as soon as it has been made. */
  audioAt?: string;
  /** One of the labels that were sent. */
  action?: string;
  /** The page needn't note that they talked: the server has, or nobody shall. */
  diaryRecorded?: boolean;
  studyReminder?: boolean;
  /** For her eyes alone: it isn't spoken, and the page keeps it only until she goes on. */
  quiet?: boolean;
};

/** The account that the page believes to be signed in; another one is refused. */
export const PetAccount = text(60);
/** A thing of the catalogue, or a place of the yard. */
export const PetItem = text(64);
const Coins = Type.Integer({ minimum: 0, maximum: 1_000_000 });

export const petCalls = {
  "/kq/seed/zolu/room": { who: "learner", body: Nothing, reply: reply<RoomState>() },
  "/kq/seed/zolu/catalog": { who: "visitor", body: Nothing, reply: reply<GuestRoom>() },
  "/kq/seed/zolu/purchase": {
    who: "learner",
    body: Type.Object({
      item: PetItem,
      expectedPrice: Coins,
      quantity: Type.Integer({ minimum: 1, maximum: 1 }),
      account: PetAccount,
      requestId: RequestId,
    }),
    reply: reply<RoomState>(),
  },
  "/kq/seed/zolu/draw": {
    who: "learner",
    body: Type.Object({
      account: PetAccount,
      requestId: RequestId,
      expectedPrice: Coins,
      expectedHiddenOdds: Type.Integer({ minimum: 0, maximum: 10_000 }),
      expectedPoolSize: Type.Integer({ minimum: 0, maximum: 1000 }),
    }),
    reply: reply<DrawReply>(),
  },
  "/kq/seed/zolu/use": {
    who: "learner",
    body: Type.Object({ item: PetItem, expectedPrice: Coins, account: PetAccount, requestId: RequestId }),
    reply: reply<UseReply>(),
  },
  "/kq/seed/zolu/rename": {
    who: "learner",
    body: Type.Object({ name: Type.String({ minLength: 1, maxLength: 64 }) }),
    reply: reply<RoomState>(),
  },
  "/kq/seed/zolu/activity": {
    who: "learner",
    body: Type.Object({
      eventId: Type.String({ pattern: "^pet-[0-9A-Za-z-]{1,80}$" }),
      occurredMs: Type.Integer({ minimum: 0 }),
      kind: Type.Enum(["visit", "touch", "outfit", "furniture", "milestone"]),
      item: PetItem,
      account: PetAccount,
    }),
    reply: reply<ActivityReply>(),
  },
  /** When each medal was won, in ms, by its id. */
  "/kq/seed/zolu/medals": { who: "learner", body: Nothing, reply: reply<Record<string, number>>() },
  "/kq/seed/zolu/diary": {
    who: "learner",
    body: Type.Object({ before: Type.Optional(text(40)) }),
    reply: reply<DiaryReply>(),
  },
  /** The plots in which a tree stands, 1 to 3. */
  "/kq/seed/zolu/yard": { who: "learner", body: Nothing, reply: reply<number[]>() },
  "/kq/seed/zolu/plant": {
    who: "learner",
    body: Type.Object({ plot: Type.Integer({ minimum: 1, maximum: 3 }) }),
    reply: reply<number[]>(),
  },
  "/kq/seed/zolu/chat": {
    who: "learner",
    body: Type.Object({
      text: text(500),
      history: Type.Array(Type.Object({ role: Type.Enum(["user", "assistant"]), text: text(2000) }), { maxItems: 6 }),
      actions: Type.Array(text(40), { maxItems: 60 }),
      formStage: Type.Integer({ minimum: 1, maximum: 3 }),
      speak: Type.Optional(Type.Boolean()),
      topic: Type.Optional(Type.Enum(["progress", "mistakes"])),
      mainBookVersion: Type.Optional(Type.Integer()),
      /** Whether the home shows the main book alone. */
      curBook: Type.Optional(Type.Boolean()),
      knows: Type.Optional(ToldToPet),
    }),
    reply: reply<PetChatReply>(),
  },
  "/kq/seed/zolu/transcribe": {
    who: "learner",
    body: Type.Object({ audioBase64: Type.String({ minLength: 1, maxLength: 11_184_812 }) }),
    reply: reply<{ text: string }>(),
    mostBytes: 11_300_000,
  },
} as const satisfies Record<string, Call>;
