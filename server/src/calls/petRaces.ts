import { answerRace, cancelRace, endOverdue, joinRace, makeRace, startRace } from "../areas/races/races.ts";
import { raceState, racesOf } from "../areas/races/states.ts";
import { raceBooks, raceUnits } from "../areas/races/words.ts";
import type { Queries } from "../database/migrate.ts";
import { once } from "./shared/once.ts";
import type { Server } from "./shared/server.ts";
import { sameAccount } from "./pet.ts";

/** To choose it, with the wrong answers that stand beside it. */
const msAWord = 1;

export function petRaceRoutes({ call }: Server) {
  call("/kq/seed/zolu/race-books", ({ db, learner }) => raceBooks(db, learner));
  call("/kq/seed/zolu/race-units", ({ db, learner, body }) => raceUnits(db, learner, body.bookId));

  call("/kq/seed/zolu/race-list", async ({ db, learner, now }) => {
    await endOverdue(db, now, { accountId: learner.id });
    return { races: await racesOf(db, learner.id, now) };
  });
  call("/kq/seed/zolu/race-state", async ({ db, learner, body, now }) => {
    const state = await raceState(db, learner.id, body.raceId, now);
    if (!["lobby", "running"].includes(state.status) || now.getTime() < state.expiresAt) return state;
    await endOverdue(db, now, { id: state.id });
    return raceState(db, learner.id, state.id, now);
  });

  call("/kq/seed/zolu/race-create", (ask) => {
    const { learner, body, now, request } = ask;
    sameAccount(learner, body.account);
    request.spend(msAWord * body.wordLimit);
    return once(
      ask,
      body.requestId,
      (turn) => makeRace(turn, learner, body, now),
      (turn, id) => raceState(turn, learner.id, id, now),
    );
  });

  const steps = { "race-join": joinRace, "race-start": startRace, "race-cancel": cancelRace } as const;
  for (const step of ["race-join", "race-start", "race-cancel"] as const)
    call(`/kq/seed/zolu/${step}`, ({ db, learner, body, now }) => {
      sameAccount(learner, body.account);
      return db.transaction(async (turn: Queries) => {
        await steps[step](turn, learner.id, body.raceId, now);
        return raceState(turn, learner.id, body.raceId, now);
      });
    });

  call("/kq/seed/zolu/race-answer", ({ db, learner, body, now }) => {
    sameAccount(learner, body.account);
    return answerRace(db, learner.id, body, now);
  });
}
