import { Type } from "typebox";
import { Nothing, reply, RequestId, text, type Call } from "./call.ts";
import { PetAccount, PetItem, type PetCare, type UseReply } from "./pet.ts";

/*
 * Zolu among others. Names, rooms, levels and likes are all that a stranger sees; between friends also the code and how
 * the other one's duck feels.
 */

const Thing = Type.Optional(PetItem);
const Pet = Type.Object({
  stage: Type.Integer({ minimum: 1, maximum: 3 }),
  outfit: Thing,
  hat: Thing,
  glasses: Thing,
  neck: Thing,
  pin: Thing,
  wings: Thing,
  hair: Thing,
  bag: Thing,
});
/** A room and who lives there, as others see them: the id of the thing in each place. */
export const SocialLayout = Type.Object({
  rug: Thing,
  seat: Thing,
  scenery: Thing,
  bed: Thing,
  ambience: Thing,
  wall: Thing,
  floor: Thing,
  frame: Thing,
  curtain: Thing,
  computer: Thing,
  desk: Thing,
  plant: Thing,
  ornament: Thing,
  pet: Pet,
});
export type SocialPet = Type.Static<typeof Pet>;
export type SocialLayout = Type.Static<typeof SocialLayout>;

export type LeaderboardEntry = {
  id: string;
  rank: number;
  name: string;
  level: number;
  likes: number;
  self: boolean;
};
export type LeaderboardPage = {
  mine: { rank: number; level: number } | null;
  entries: LeaderboardEntry[];
  nextOffset?: number;
};
export type LeaderboardPreview = {
  id: string;
  name: string;
  level: number;
  self: boolean;
  likedPet: boolean;
  likedRoom: boolean;
  petLikes: number;
  roomLikes: number;
  /** Both together, as the board's row has them. */
  likes: number;
  layout: SocialLayout;
};

export type FriendEntry = { name: string; code: string; state: "friend" | "incoming" | "waiting"; pet?: SocialPet };
export type FriendsReply = {
  code: string;
  friends: FriendEntry[];
  /** She has no name yet: others see her by her number. */
  isNameless?: boolean;
  /** Coins for a newcomer who has typed her code; told once. */
  referralReward?: number;
};
export type SocialRoomReply = {
  /** The friends whose ducks are in the room that is shown; never her own. */
  visitors: {
    code: string;
    pet: SocialPet;
    layout: SocialLayout;
    /** What he treated the duck of this room to last, during this visit. */
    gave?: { item: string; at: number };
  }[];
  home?: { name: string; layout: SocialLayout; pet: SocialPet; code: string };
};

/** Six letters or digits, or the sixteen hexadecimal ones of older invitations. */
export const FriendCode = Type.String({ pattern: "^\\s*([0-9A-Za-z]{6}|[0-9A-Fa-f]{16})\\s*$" });
const EntryId = text(40);

export const petFriendCalls = {
  "/kq/seed/zolu/leaderboard": {
    who: "learner",
    body: Type.Object({ offset: Type.Integer({ minimum: 0, maximum: 10_000_000 }) }),
    reply: reply<LeaderboardPage>(),
  },
  "/kq/seed/zolu/leaderboard-preview": {
    who: "learner",
    body: Type.Object({ id: EntryId }),
    reply: reply<LeaderboardPreview>(),
  },
  "/kq/seed/zolu/leaderboard-like": {
    who: "learner",
    touches: "anybody",
    body: Type.Object({ id: EntryId, kind: Type.Enum(["pet", "room"]), liked: Type.Boolean() }),
    reply: reply<LeaderboardPreview>(),
  },
  "/kq/seed/zolu/report": { who: "learner", body: Type.Object({ id: EntryId }), reply: reply<null>() },
  "/kq/seed/zolu/friends": { who: "learner", body: Nothing, reply: reply<FriendsReply>() },
  "/kq/seed/zolu/nickname": { who: "learner", body: Type.Object({ name: text(40) }), reply: reply<FriendsReply>() },
  "/kq/seed/zolu/friend-request": {
    who: "learner",
    touches: "anybody",
    body: Type.Object({ code: FriendCode }),
    reply: reply<FriendsReply>(),
  },
  "/kq/seed/zolu/friend-answer": {
    who: "learner",
    touches: "friend",
    body: Type.Object({ code: FriendCode, accept: Type.Boolean() }),
    reply: reply<FriendsReply>(),
  },
  /** Her own room, or with a code a friend's; she counts as there until she hasn't asked for a while. */
  "/kq/seed/zolu/social-room": {
    who: "learner",
    touches: "friend",
    body: Type.Object({ code: Type.Optional(FriendCode), layout: Type.Optional(SocialLayout) }),
    reply: reply<SocialRoomReply>(),
  },
  "/kq/seed/zolu/social-use": {
    who: "learner",
    touches: "friend",
    body: Type.Object({
      code: FriendCode,
      item: PetItem,
      expectedPrice: Type.Integer({ minimum: 0, maximum: 1_000_000 }),
      account: PetAccount,
      requestId: RequestId,
    }),
    reply: reply<UseReply & { recipient?: { care: PetCare; stage: number } }>(),
  },
} as const satisfies Record<string, Call>;
