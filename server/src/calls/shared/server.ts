import type { Body, Calls, Path, Reply } from "@velmo/protocol";
import type { FastifyInstance, FastifyRequest } from "fastify";
import type { Sent } from "../../parts.ts";
import type { Learner } from "../../areas/accounts/learner.ts";
import type { Clock } from "../../clock.ts";
import type { Database } from "../../database/migrate.ts";
import type { Providers } from "../../providers/providers.ts";
import type { Settings } from "../../settings.ts";

export type Ask<P extends Path> = {
  /** Has passed its schema. */
  body: Body<P>;
  learner: LearnerFor<P>;
  db: Database;
  /** The moment of the call, by the server's one clock. */
  now: Date;
  request: FastifyRequest;
};
type LearnerFor<P extends Path> = Calls[P]["who"] extends "visitor"
  ? undefined
  : Calls[P]["who"] extends "anybody"
    ? Learner | undefined
    : Learner;

/** What an area gets to lay its calls on. */
export type Server = {
  call: <P extends Path>(path: P, answer: (ask: Ask<P>) => Promise<Reply<P> | Sent<Reply<P>>>) => void;
  /** For what isn't a call: files, sounds, pictures. */
  http: FastifyInstance;
  db: Database;
  clock: Clock;
  settings: Settings;
  providers: Providers;
};
