import { studyDay } from "../clock.ts";
import { resolveLocation } from "../areas/chapters/places.ts";
import { noteChapter } from "../areas/chapters/readings.ts";
import { bookDetail, bookList, levelsOf, seriesOf } from "../areas/chapters/shelf.ts";
import { chapterOfPassage, favour, keptInBooks, passageDetail } from "../areas/chapters/text.ts";
import { once } from "./shared/once.ts";
import type { Server } from "./shared/server.ts";

export function chaptersRoutes({ call }: Server) {
  call("/kq/seed/chapter-reading/levels", ({ db }) => levelsOf(db));
  call("/kq/seed/chapter-reading/series/list", ({ db, body }) => seriesOf(db, body));
  call("/kq/seed/chapter-reading/book/list", ({ db, learner, body, now }) =>
    bookList(db, learner?.id, body, studyDay(now)),
  );
  call("/kq/seed/chapter-reading/location/resolve", ({ db, body }) => resolveLocation(db, body));
  call("/kq/seed/chapter-reading/book/detail", ({ db, learner, body }) => bookDetail(db, learner.id, body));
  call("/kq/seed/chapter-reading/article/detail", ({ db, learner, body }) => passageDetail(db, learner, body));
  call("/kq/seed/chapter-reading/passage/detail", async ({ db, learner, body }) =>
    passageDetail(db, learner, { ...body, articleId: await chapterOfPassage(db, body.passageId) }),
  );
  call("/kq/seed/chapter-reading/favorite/update", ({ db, learner, body, now }) => favour(db, learner.id, body, now));
  call("/kq/seed/chapter-reading/progress/update", (ask) =>
    once(ask, ask.body.eventId, (db) => noteChapter(db, ask.learner, ask.body, ask.now)),
  );
  call("/kq/seed/chapter-reading/sentence/favorite/list", ({ db, learner, body }) => keptInBooks(db, learner.id, body));
}
