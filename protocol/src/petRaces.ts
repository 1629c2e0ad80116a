import { Type } from "typebox";
import { Nothing, reply, RequestId, text, type Call } from "./call.ts";
import { PetAccount } from "./pet.ts";
import { FriendCode } from "./petFriends.ts";

export type RaceGame = "match" | "monster";
export type RacePlayer = {
  name: string;
  seat: number;
  me: boolean;
  joined: boolean;
  host: boolean;
  /** 0 until it is known. */
  rank: number;
  /** How many words are done. */
  progress: number;
  finishedAt?: number;
  elapsedMs?: number;
  timedOut: boolean;
};
/** A race as this learner may see it: no reply tells a right answer before she has given hers. */
export type RaceState = {
  id: string;
  status: "lobby" | "running" | "finished" | "cancelled";
  game: RaceGame;
  rewardMode: "coins" | "rank";
  stake: number;
  pot: number;
  bonus: number;
  total: number;
  /** Her own word, from 0; also how many she has done. */
  turn: number;
  current: {
    stage?: number;
    word?: string;
    board?: { id: string; word: string }[];
    options: { id: string; text: string }[];
  } | null;
  players: RacePlayer[];
  joined: boolean;
  host: boolean;
  finished: boolean;
  won: boolean;
  timedOut: boolean;
  winnerName: string;
  units: string[];
  startAt?: number;
  /** In the lobby the latest start, later the end. */
  expiresAt: number;
  serverNow: number;
  /** Until then her next answer isn't taken. */
  answersFrom?: number;
};
export type RaceSummary = RaceState & { hostName: string; hostCode: string };

const race = Type.Object({ raceId: text(40), account: PetAccount });

export const petRaceCalls = {
  "/kq/seed/zolu/race-books": { who: "learner", body: Nothing, reply: reply<{ id: string; name: string }[]>() },
  "/kq/seed/zolu/race-units": {
    who: "learner",
    body: Type.Object({ bookId: text(80) }),
    reply: reply<string[]>(),
  },
  "/kq/seed/zolu/race-list": { who: "learner", body: Nothing, reply: reply<{ races: RaceSummary[] }>() },
  "/kq/seed/zolu/race-create": {
    who: "learner",
    touches: "friend",
    body: Type.Object({
      account: PetAccount,
      game: Type.Enum(["match", "monster"]),
      rewardMode: Type.Literal("coins"),
      stake: Type.Integer({ minimum: 5, maximum: 50 }),
      bookId: text(80),
      units: Type.Array(text(200), { minItems: 1, maxItems: 12 }),
      friendCodes: Type.Array(FriendCode, { minItems: 1, maxItems: 7 }),
      wordLimit: Type.Integer({ minimum: 2, maximum: 200 }),
      requestId: RequestId,
    }),
    reply: reply<RaceState>(),
  },
  "/kq/seed/zolu/race-join": { who: "learner", body: race, reply: reply<RaceState>() },
  "/kq/seed/zolu/race-start": { who: "learner", body: race, reply: reply<RaceState>() },
  "/kq/seed/zolu/race-cancel": { who: "learner", touches: "friend", body: race, reply: reply<RaceState>() },
  "/kq/seed/zolu/race-state": {
    who: "learner",
    body: Type.Object({ raceId: text(40) }),
    reply: reply<RaceState>(),
  },
  "/kq/seed/zolu/race-answer": {
    who: "learner",
    touches: "friend",
    body: Type.Object({
      turn: Type.Integer({ minimum: 0, maximum: 200 }),
      choiceId: text(60),
      /** The English card that was chosen with it, in the matching game. */
      wordId: Type.Optional(text(60)),
      raceId: text(40),
      account: PetAccount,
    }),
    reply: reply<RaceState & { acceptedAnswer: boolean }>(),
  },
} as const satisfies Record<string, Call>;
