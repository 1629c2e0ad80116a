import { keptSentences, updateRelation } from "../areas/favourites/filmSentences.ts";
import { msToKeep } from "../http/budget.ts";
import type { Server } from "./ground/server.ts";

export function favouriteRoutes({ call }: Server) {
  call("/kq/seed/youtube/sentence/favorite/list", ({ db, learner, body }) => keptSentences(db, learner.id, body));
  call("/kq/seed/youtube/sentence/relation/update", ({ db, learner, body, now, request }) => {
    request.spend(msToKeep(body.scoreInfo));
    return updateRelation(db, learner.id, body, now);
  });
}
