import type { Body, ReadingReport } from "@velmo/protocol";
import { and, eq, sql } from "drizzle-orm";
import type { Queries } from "../../database/migrate.ts";
import { noteStudy } from "../library/marks.ts";
import { sentenceMarks } from "../library/sentences.ts";
import { levelOf } from "./load.ts";
import { cardsOf, textOf } from "./articles.ts";
import { rightIn } from "./exercises.ts";
import { articleAnswers, articleClozes, articleReadings } from "./tables.ts";

/** The percent never falls, seconds are added, and where she stopped is where she was last. */
export async function noteReading(
  db: Queries,
  accountId: number,
  body: Body<"/kq/seed/reading/progress/update">,
  now: Date,
) {
  const text = await textOf(db, body);
  const isKnown = text.paragraphs.flat().some(({ sentenceUid }) => sentenceUid === body.sentenceUid);
  const percent = body.completedFlag ? 100 : body.maxScrollPercent;
  const lastSentence = isKnown ? body.sentenceUid : "";
  await db
    .insert(articleReadings)
    .values({ accountId, articleId: text.id, percent, seconds: body.activeSeconds, lastSentence })
    .onConflictDoUpdate({
      target: [articleReadings.accountId, articleReadings.articleId],
      set: {
        percent: sql`greatest(${articleReadings.percent}, excluded.percent)`,
        seconds: sql`${articleReadings.seconds} + excluded.seconds`,
        ...(isKnown && { lastSentence }),
      },
    });
  // A story is told more than once, and her lists show the one that she reads.
  const place = isKnown
    ? {
        articleUid: text.id,
        bodyVersion: text.version,
        lastSentenceUid: lastSentence,
        ...levelOf(text),
        ...lengthOf(text),
      }
    : undefined;
  await noteStudy(db, accountId, { kind: "READING", id: text.story, percent, place }, now);
  return { analyticsTaskCompleted: !!body.analyticsTaskId && body.completedFlag === 1 };
}

export async function reportOf(
  db: Queries,
  accountId: number,
  asked: Body<"/kq/seed/reading/report">,
): Promise<ReadingReport> {
  const text = await textOf(db, asked);
  const hers = <Table extends typeof articleReadings | typeof articleAnswers | typeof articleClozes>(table: Table) =>
    and(eq(table.accountId, accountId), eq(table.articleId, text.id));
  const [[article], marks, [reading], answers, [cloze]] = await Promise.all([
    cardsOf(db, accountId, [text]),
    sentenceMarks(db, accountId, "READING", text.id),
    db.select().from(articleReadings).where(hers(articleReadings)),
    db.select().from(articleAnswers).where(hers(articleAnswers)),
    db.select().from(articleClozes).where(hers(articleClozes)),
  ]);
  const { questions } = text.exercises;
  const answered = new Map(answers.map(({ questionId, answer }) => [questionId, answer]));
  const correctCount = questions.filter(({ id, right }) => answered.get(id) === right).length;
  return {
    correctCount,
    questionCount: questions.length,
    accuracyPercent: percentOf(correctCount, questions.length),
    activeSeconds: reading?.seconds ?? 0,
    maxScrollPercent: reading?.percent ?? 0,
    favoriteSentenceCount: [...marks.values()].filter(({ favoriteFlag }) => favoriteFlag).length,
    cloze: cloze && { accuracyPercent: percentOf(rightIn(cloze.blanks), cloze.blanks.length), blanks: cloze.blanks },
    isBegun: !!(reading || answers.length || cloze),
    article: article!,
    analyticsFeatureCode: "CURRENT_ARTICLE",
  };
}

const lengthOf = ({ card }: { card: { wordCount: number; estimatedReadSeconds: number } }) => ({
  wordCount: card.wordCount,
  estimatedReadSeconds: card.estimatedReadSeconds,
});

const percentOf = (part: number, whole: number) => (whole ? Math.round((100 * part) / whole) : 0);
