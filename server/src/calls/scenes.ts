import type { FastifyRequest } from "fastify";
import * as photos from "../areas/scenes/photos.ts";
import { recommendScene } from "../areas/scenes/recommend.ts";
import * as sessions from "../areas/scenes/sessions.ts";
import type { Server } from "./shared/server.ts";

/** What isn't a number of ours is nobody's. */
const idIn = ({ params }: FastifyRequest) => {
  const id = Number((params as { id: string }).id);
  return Number.isInteger(id) && id > 0 && id < 2 ** 31 ? id : 0;
};

export function scenesRoutes(server: Server) {
  const { call } = server;
  photoCalls(server);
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

/** What it takes to look at a photo, in milliseconds of one core. */
const lookMs = 2000;

function photoCalls({ call, providers: { eye } }: Server) {
  const lookFor = (request: FastifyRequest) => (photo: Uint8Array, turn: number) => {
    request.spend(lookMs);
    return eye.describe(photo, turn, { from: request.asker });
  };
  call("/kq/seed/image/word/list/v2", ({ db, learner, now }) => photos.history(db, learner.id, now));
  call("/kq/seed/image/word/scene/analyze", ({ db, learner, body, now, request }) =>
    photos.analyze(db, learner.id, body.image, lookFor(request), now),
  );
  call("/kq/seed/image/word/scene/retry", ({ db, learner, body, request }) =>
    photos.retry(db, learner.id, body.draftId, body.retryBlock, lookFor(request)),
  );
  call("/kq/seed/image/word/scene/save", ({ db, learner, body, now }) =>
    photos.save(db, learner.id, body.draftId, now),
  );
  call("/kq/seed/image/word/scene/discard", async ({ db, learner, body }) => {
    await photos.discard(db, learner.id, body.draftId);
    return null;
  });
  call("/kq/seed/image/word/photo", ({ db, learner, body }) => photos.photoOf(db, learner.id, body.id));
  call("/kq/seed/image/word/remove", async ({ db, learner, body }) => {
    await photos.remove(db, learner.id, body.id);
    return null;
  });
}
