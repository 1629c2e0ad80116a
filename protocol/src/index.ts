import type { Static } from "typebox";
import { accountCalls } from "./accounts.ts";
import { analyticsCalls } from "./analytics.ts";
import { bookCalls } from "./books.ts";
import type { Call } from "./call.ts";
import { cardCalls } from "./cards.ts";
import { groupCalls } from "./groups.ts";
import { speechCalls } from "./speech.ts";
import { sentenceCalls } from "./sentences.ts";
import { gameCalls } from "./games.ts";
import { studyCalls } from "./study.ts";
import { wordCalls } from "./words.ts";
import { libraryCalls } from "./library.ts";
import { mediaCalls } from "./media.ts";
import { readingCalls } from "./reading.ts";
import { chaptersCalls } from "./chapters.ts";
import { storiesCalls } from "./stories.ts";
import { tutorCalls } from "./tutor.ts";
import { scenesCalls } from "./scenes.ts";
import { petCalls } from "./pet.ts";
import { petFriendCalls } from "./petFriends.ts";
import { petRaceCalls } from "./petRaces.ts";

export * from "./records.ts";
export type * from "./accounts.ts";
export type * from "./analytics.ts";
export type * from "./books.ts";
export type * from "./cards.ts";
export type * from "./groups.ts";
export type * from "./speech.ts";
export type * from "./sentences.ts";
export type * from "./games.ts";
export type * from "./study.ts";
export type * from "./words.ts";
export type * from "./library.ts";
export type * from "./media.ts";
export type * from "./reading.ts";
export type * from "./chapters.ts";
export type * from "./stories.ts";
export type * from "./tutor.ts";
export type * from "./scenes.ts";
export type * from "./pet.ts";
export type * from "./petFriends.ts";
export type * from "./petRaces.ts";
export * from "./petBridge.ts";
export type { Call, Who } from "./call.ts";
export { eventFields, eventNames, featureCodes } from "./analytics.ts";

/** Every call between app and server, under its path: who may make it, what it takes, what it gives. */
export const calls = {
  ...accountCalls,
  ...wordCalls,
  ...bookCalls,
  ...sentenceCalls,
  ...studyCalls,
  ...gameCalls,
  ...cardCalls,
  ...analyticsCalls,
  ...speechCalls,
  ...groupCalls,
  ...libraryCalls,
  ...mediaCalls,
  ...readingCalls,
  ...chaptersCalls,
  ...storiesCalls,
  ...tutorCalls,
  ...scenesCalls,
  ...petCalls,
  ...petFriendCalls,
  ...petRaceCalls,
} as const satisfies Record<string, Call>;

export type Calls = typeof calls;
export type Path = keyof Calls;
export type Body<P extends Path> = Static<Calls[P]["body"]>;
export type Reply<P extends Path> = Calls[P]["reply"];

/** The statuses of the envelope that mean something to the client. */
export const status = {
  ok: 1001,
  tokenExpired: 9104,
  refreshInvalid: 9105,
  loginNeeded: 9666,
  refused: 4000,
  failed: 5000,
} as const;
