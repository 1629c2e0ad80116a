import { setFavourite } from "../areas/library/marks.ts";
import { columnsOf, favouriteColumns, mainCategories, programmesOf } from "../areas/library/programmes.ts";
import { programmeOf } from "../areas/media/programme.ts";
import { changeLine, noteProgress } from "../areas/media/study.ts";
import { studyDay } from "../clock.ts";
import { msToKeep } from "../http/budget.ts";
import { serveFilms } from "../http/films.ts";
import type { Server } from "./shared/server.ts";

export function mediaRoutes({ call, http }: Server) {
  serveFilms(http);
  call("/kq/seed/youtube/category/list", ({ db }) => mainCategories(db));
  call("/kq/seed/youtube/column/list", ({ db, learner, body, now }) =>
    columnsOf(db, learner?.id, body.categoryId, studyDay(now)),
  );
  call("/kq/seed/youtube/program/list", ({ db, learner, body }) => programmesOf(db, learner?.id, body));
  call("/kq/seed/youtube/user/favorite/column/list", ({ db, learner, body }) => favouriteColumns(db, learner.id, body));
  call("/kq/seed/youtube/column/favorite/update", ({ db, learner, body, now }) =>
    setFavourite(db, learner.id, { kind: "COLUMN", id: body.channelId }, body.favoriteFlag, now),
  );
  call("/kq/seed/youtube/program/favorite/update", ({ db, learner, body, now }) =>
    setFavourite(db, learner.id, { kind: "VIDEO", id: body.videoId }, body.favoriteFlag, now),
  );
  call("/kq/seed/youtube/program/detail", ({ db, learner, body, now }) =>
    programmeOf(db, learner?.id, body.videoId, now),
  );
  call("/kq/seed/youtube/sentence/relation/update", ({ db, learner, body, now, request }) => {
    if (body.actionType === "progress") return noteProgress(db, learner.id, body, now);
    request.spend(msToKeep(body.scoreInfo));
    return changeLine(db, learner.id, body, now);
  });
}
