import { articleDetail, articleList, changeArticleSentence, favourArticle } from "../areas/reading/articles.ts";
import { answerCloze, answerQuestion, clozeOf, questionsOf } from "../areas/reading/exercises.ts";
import { noteReading, reportOf } from "../areas/reading/progress.ts";
import { asProfile, rangeOf, saveRange } from "../areas/reading/range.ts";
import { studyDay } from "../clock.ts";
import { msToKeep } from "../http/budget.ts";
import { loginNeeded } from "../http/refusal.ts";
import { once } from "./shared/once.ts";
import type { Server } from "./shared/server.ts";

export function readingRoutes({ call }: Server) {
  call("/kq/seed/reading/article/list", ({ db, learner, body, now }) =>
    articleList(db, learner.id, body, studyDay(now)),
  );
  call("/kq/seed/reading/article/detail", ({ db, learner, body }) => articleDetail(db, learner.id, body));
  call("/kq/seed/reading/favorite/update", ({ db, learner, body, now }) => favourArticle(db, learner.id, body, now));
  call("/kq/seed/reading/progress/update", ({ db, learner, body, now }) => noteReading(db, learner.id, body, now));
  call("/kq/seed/reading/sentence/relation/update", ({ db, learner, body, now, request }) => {
    request.spend(msToKeep(body.scoreInfo));
    return changeArticleSentence(db, learner.id, body, now);
  });
  call("/kq/seed/reading/question/list", ({ db, body }) => questionsOf(db, body));
  call("/kq/seed/reading/question/submit", ({ db, learner, body }) => answerQuestion(db, learner.id, body));
  call("/kq/seed/reading/cloze/detail", ({ db, body }) => clozeOf(db, body));
  call("/kq/seed/reading/cloze/submit", (ask) =>
    once(ask, ask.body.requestUid, (db) => answerCloze(db, ask.learner.id, ask.body)),
  );
  call("/kq/seed/reading/report", ({ db, learner, body }) => reportOf(db, learner.id, body));
  call("/kq/seed/reading/lexile/profile", async ({ db, learner, body }) => {
    if (body.actionType && !learner) throw loginNeeded();
    if (body.actionType) await saveRange(db, learner!.id, body);
    return asProfile(await rangeOf(db, learner?.id));
  });
}
