import type { BookIndex } from "@velmo/protocol";
import { isPersonalBook } from "@velmo/rules";
import type { Learner } from "../areas/accounts/learner.ts";
import { bookAfter } from "../areas/books/shelf.ts";
import { textWith, wordsOfDay } from "../areas/library/suits.ts";
import { hasGrownOn } from "../areas/pet/deeds.ts";
import { checkInCoins, petOf } from "../areas/pet/pet.ts";
import { withinRange } from "../areas/reading/articles.ts";
import { bookFeast } from "../areas/study/bookFeast.ts";
import { starredToLearn } from "../areas/study/starred.ts";
import { studyDay } from "../clock.ts";
import type { Database } from "../database/migrate.ts";

/** All that a finished day brings, each only where there is something to say. */
export async function eveningOf(db: Database, learner: Learner, index: BookIndex, now: Date) {
  const today = studyDay(now);
  const isLearned = index.curBookStudyCount === index.curBookTotalCount;
  const [nextBook, feast, text, zolu, starred] = await Promise.all([
    isLearned ? bookAfter(db, learner.id, index.book!.id) : undefined,
    isLearned && !isPersonalBook(index.book!.id) ? bookFeast(db, learner.id, index.book!.id, today) : undefined,
    textWith(db, learner.id, await wordsOfDay(db, learner.id, today), await withinRange(db, learner.id), today),
    zoluToday(db, learner, now),
    starredToLearn(db, learner.id),
  ]);
  return { nextBook, feast, text, zolu, starred };
}

async function zoluToday(db: Database, learner: Learner, now: Date): Promise<BookIndex["zolu"]> {
  const pet = await db.transaction((turn) => petOf(turn, learner.id, now));
  if (!pet.todayCoins) return undefined;
  return {
    account: learner.userNo,
    coins: pet.todayCoins + checkInCoins,
    level: pet.level,
    hasGrown: await hasGrownOn(db, learner.id, studyDay(now)),
    cookies: pet.stock.cookie ?? 0,
  };
}
