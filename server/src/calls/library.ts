import { favouriteList, recentList } from "../areas/library/lists.ts";
import { searchCards } from "../areas/library/search.ts";
import { keptSentences } from "../areas/library/sentences.ts";
import type { Server } from "./ground/server.ts";

export function libraryRoutes({ call }: Server) {
  call("/kq/seed/media/search", ({ db, learner, body }) => searchCards(db, learner?.id, body));
  call("/kq/seed/media/recent/list", ({ db, learner, body }) => recentList(db, learner.id, body));
  call("/kq/seed/media/favorite/list", ({ db, learner, body }) => favouriteList(db, learner.id, body));
  call("/kq/seed/youtube/sentence/favorite/list", ({ db, learner, body }) => keptSentences(db, learner.id, body));
}
