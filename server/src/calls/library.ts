import { favouriteList, recentList } from "../areas/library/lists.ts";
import { searchCards } from "../areas/library/search.ts";
import { changeSentence, filmLineId, keptSentences } from "../areas/library/sentences.ts";
import { msToKeep } from "../http/budget.ts";
import type { Server } from "./ground/server.ts";

export function libraryRoutes({ call }: Server) {
  call("/kq/seed/media/search", ({ db, learner, body }) => searchCards(db, learner?.id, body));
  call("/kq/seed/media/recent/list", ({ db, learner, body }) => recentList(db, learner.id, body));
  call("/kq/seed/media/favorite/list", ({ db, learner, body }) => favouriteList(db, learner.id, body));
  call("/kq/seed/youtube/sentence/favorite/list", ({ db, learner, body }) => keptSentences(db, learner.id, body));
  call("/kq/seed/youtube/sentence/relation/update", ({ db, learner, body, now, request }) => {
    request.spend(msToKeep(body.scoreInfo));
    const { channelId = "", videoId, sentenceMd5, sentenceIndex } = body;
    const sentence = {
      contentType: "VIDEO",
      contentId: videoId,
      sentenceId: filmLineId(body),
      place: { channelId, videoId, sentenceMd5, sentenceIndex },
      sentence: body.sentence,
      sentenceCn: body.sentenceCn ?? "",
      programTitle: "",
      coverUrl: "",
    } as const;
    const { favoriteFlag, score = 0, scoreInfo = "", ossUrl, stUrl } = body;
    const practice = body.actionType && { score, scoreInfo, ossUrl, stUrl };
    return changeSentence(db, learner.id, sentence, { favoriteFlag, practice }, now);
  });
}
