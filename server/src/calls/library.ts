import { articleCategories } from "@velmo/content";
import { favouriteList, mediaHome, recentList } from "../areas/library/lists.ts";
import { searchCards } from "../areas/library/search.ts";
import { keptSentences } from "../areas/library/sentences.ts";
import { readingHome } from "../areas/reading/articles.ts";
import { asProfile } from "../areas/reading/range.ts";
import type { Server } from "./shared/server.ts";

export function libraryRoutes({ call }: Server) {
  const categories = articleCategories();
  call("/kq/seed/media/home", async ({ db, learner, now }) => {
    const [home, articles] = await Promise.all([mediaHome(db, learner?.id), readingHome(db, learner?.id, now)]);
    const { counts, range, ...lists } = articles;
    const reading = {
      ...lists,
      categories: categories.flatMap(({ id, name, english }) => {
        const articleCount = counts.get(id);
        const coverUrl = `/article-categories/${id}.svg`;
        return articleCount
          ? { categoryUid: id, categoryName: name, categoryNameEn: english, articleCount, coverUrl }
          : [];
      }),
      lexileProfile: asProfile(range),
    };
    return { ...home, reading };
  });
  call("/kq/seed/media/search", ({ db, learner, body }) => searchCards(db, learner?.id, body));
  call("/kq/seed/media/recent/list", ({ db, learner, body }) => recentList(db, learner.id, body));
  call("/kq/seed/media/favorite/list", ({ db, learner, body }) => favouriteList(db, learner.id, body));
  call("/kq/seed/youtube/sentence/favorite/list", ({ db, learner, body }) => keptSentences(db, learner.id, body));
}
