import { giveCards } from "../areas/cards/collection.ts";
import { battleWords } from "../areas/games/battleWords.ts";
import { categoriesCalled } from "../areas/games/categories.ts";
import { battleMonsters, monsterLadder, recordKill } from "../areas/games/monsters.ts";
import { whenAnswered } from "../areas/study/whenAnswered.ts";
import { idsIn } from "../http/ids.ts";
import { once } from "./shared/once.ts";
import type { Server } from "./shared/server.ts";

export function gameRoutes({ call }: Server) {
  call("/kq/seed/card/list/sys/category/detail/v2", async ({ body }) => ({
    categorys: categoriesCalled(body.categorys.split("&")),
  }));
  call("/kq/seed/card/list/my/bookwords", async ({ db, learner, body }) => ({
    list: await battleWords(db, learner.id, idsIn(body.wordIds)),
    monster: battleMonsters(),
  }));
  call("/kq/seed/card/monster/record", (ask) =>
    once(ask, ask.body.requestId, async (db) => {
      const { monster, killTimes, beatenAt } = ask.body;
      const at = whenAnswered(beatenAt, ask.request.headers.timestamp, ask.now);
      const isFirst = await recordKill(db, ask.learner, monster, killTimes, at);
      return isFirst ? giveCards(db, ask.learner.id, 1, ask.now) : 0;
    }),
  );
  call("/kq/seed/card/monster/ladder", ({ db, learner, body, now }) =>
    monsterLadder(db, learner, body.ladderType, now),
  );
}
