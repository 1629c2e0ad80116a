import type { FastifyRequest } from "fastify";
import { recommendScene } from "../areas/scenes/recommend.ts";
import * as sessions from "../areas/scenes/sessions.ts";
import type { Server } from "./ground/server.ts";

/** What isn't a number of ours is nobody's. */
const idIn = ({ params }: FastifyRequest) => {
  const id = Number((params as { id: string }).id);
  return Number.isInteger(id) && id > 0 && id < 2 ** 31 ? id : 0;
};

export function scenesRoutes({ call }: Server) {
  call("/kq/scene-vocabulary/recommend", ({ db, learner, body, now, request }) => {
    request.spend(200);
    return recommendScene(db, learner.id, body, now);
  });
  call("/kq/scene-vocabulary/preview/:id", ({ db, learner, request }) =>
    sessions.previewOf(db, learner.id, idIn(request)),
  );
  call("/kq/scene-vocabulary/session/start", ({ db, learner, body, now }) =>
    sessions.startSession(db, learner.id, body, now),
  );
  call("/kq/scene-vocabulary/session/:id/resume", ({ db, learner, request }) =>
    sessions.resume(db, learner.id, idIn(request)),
  );
  call("/kq/scene-vocabulary/session/:id/events", ({ db, learner, body, request }) =>
    sessions.keepEvents(db, learner.id, idIn(request), body.events),
  );
  call("/kq/scene-vocabulary/session/:id/transition", ({ db, learner, body, request }) =>
    sessions.moveOn(db, learner.id, idIn(request), body),
  );
  call("/kq/scene-vocabulary/session/:id/complete", ({ db, learner, request }) =>
    sessions.complete(db, learner.id, idIn(request)),
  );
  call("/kq/scene-vocabulary/session/:id/retry", ({ db, learner, request }) =>
    sessions.complete(db, learner.id, idIn(request)),
  );
}
