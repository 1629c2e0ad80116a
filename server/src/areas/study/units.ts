import type { WordFamiliarity, UnitProgress, UnitWordGroup } from "@velmo/protocol";
import { isPersonalBook, personalBooks } from "@velmo/rules";
import { sql } from "drizzle-orm";
import type { Queries } from "../../database/migrate.ts";
import { entriesSeenBy, studiedBy, studiedWordsOf } from "../books/wordsOf.ts";
import { dayPlan } from "./dayPlan.ts";
import { todaysNewWords, todaysReviews, type TodaysWord } from "./todaysWords.ts";

type UnitWord = {
  wordId: number;
  studyType: WordFamiliarity;
  repetition: number;
  studyFlag: number;
  answeredOn: string | null;
};

/** The units of a book in order, an empty one too, with what the learner's study says about their words. A personal list is one unit. */
async function unitsOf(
  db: Queries,
  learnerId: number,
  bookId: string,
): Promise<{ unitId: number; unitName: string; words: UnitWord[] }[]> {
  if (isPersonalBook(bookId))
    return [{ unitId: 0, unitName: personalBooks[bookId], words: await personalWords(db, learnerId, bookId) }];
  const { rows } = await db.execute<UnitWord & { unitId: number; unitName: string }>(sql`
    select u.id "unitId", u.name "unitName", entry.word_id "wordId", coalesce(s.familiarity, 0) "studyType", coalesce(s.repetition, 0) repetition,
      case when s.wrong then -1 else 0 end "studyFlag", s.answered_on "answeredOn"
    from books b join units u on u.book_id = b.id left join ${entriesSeenBy(learnerId)} entry on entry.unit_id = u.id and entry.book_id = b.id
    left join lateral (select * from word_states where account_id = ${learnerId} and word_id = entry.word_id limit 1) s on true
    where b.id = ${bookId} and ${studiedBy(learnerId)}
    order by u.position, u.id, entry.position, entry.id`);
  const units = new Map<number, { unitId: number; unitName: string; words: UnitWord[] }>();
  for (const word of rows) {
    const unit = units.get(word.unitId) ?? { unitId: word.unitId, unitName: word.unitName, words: [] };
    if (word.wordId) unit.words.push(word);
    units.set(word.unitId, unit);
  }
  return [...units.values()];
}

async function personalWords(db: Queries, learnerId: number, bookId: string) {
  const { rows } = await db.execute<UnitWord>(sql`
    select word_id "wordId", familiarity "studyType", repetition, case when wrong then -1 else 0 end "studyFlag", answered_on "answeredOn"
    from ${studiedWordsOf(learnerId, bookId)} word order by place`);
  return rows;
}

export async function unitProgress(db: Queries, learnerId: number, bookId: string): Promise<UnitProgress[]> {
  return (await unitsOf(db, learnerId, bookId)).map(({ unitId, unitName, words }) => ({
    unitId,
    unitName,
    studied: words.filter((word) => word.repetition > 0).length,
    wrong: words.filter((word) => word.studyFlag === -1).length,
    master: words.filter((word) => word.studyType === 2).length,
    total: words.length,
  }));
}

/** A book's units to choose from, the one where the learner stands chosen already, beside today's three lists. */
export async function unitChoice(db: Queries, learnerId: number, bookId: string, today: string, onlyThisBook: boolean) {
  const reviewed = onlyThisBook ? bookId : "";
  const day = await dayPlan(db, learnerId, today, reviewed);
  const [units, news, reviews] = await Promise.all([
    unitsOf(db, learnerId, bookId),
    todaysNewWords(db, learnerId, bookId, day, onlyThisBook),
    todaysReviews(db, learnerId, reviewed, day),
  ]);
  const asked = (words: TodaysWord[]) => words.filter((word) => !word.known).map((word) => word.wordId);
  const inPlan = new Set(news.map((word) => word.wordId));
  const next = news.find((word) => !word.done)?.wordId;
  const here = units.findIndex((unit) => unit.words.some((word) => word.wordId === next));
  const wrong = units
    .flatMap((unit) => unit.words)
    .filter((word) => word.studyFlag === -1 && word.studyType !== 2 && word.answeredOn === today);
  return {
    todayStudy: asked(news),
    todayReview: asked(reviews),
    todayDone: [...news, ...reviews].filter(({ done }) => done).map(({ wordId }) => wordId),
    todayWrong: [...new Set(wrong.map((word) => word.wordId))],
    list: units.map(({ unitName, words }, index): UnitWordGroup => ({
      unitName,
      words: words.map(({ wordId, studyType, repetition, studyFlag }) => ({
        wordId,
        studyType,
        repetition,
        studyFlag,
      })),
      dateTag: words.some((word) => inPlan.has(word.wordId)) ? today : "",
      current: index === here,
    })),
  };
}

/** A unit's words in the order to learn them: new ones first, wrong ones next. */
export async function unitToLearn(db: Queries, learnerId: number, bookId: string, unitName: string) {
  const units = await unitsOf(db, learnerId, bookId);
  const words = units.filter((unit) => unit.unitName === unitName).flatMap((unit) => unit.words);
  const turn = (word: UnitWord) => (word.repetition === 0 ? 0 : word.studyFlag === -1 ? 1 : 2);
  return words
    .filter((word) => word.studyType !== 2)
    .sort((a, b) => turn(a) - turn(b))
    .map((word) => word.wordId);
}
