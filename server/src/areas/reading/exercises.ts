import type { Body, ClozeExercise, ClozeResult, JudgedBlank, ReadingQuestion, ReadingVerdict } from "@velmo/protocol";
import type { Queries } from "../../database/migrate.ts";
import { Refusal } from "../../http/refusal.ts";
import { textOf } from "./articles.ts";
import { articleAnswers, articleClozes, type StoredExercises } from "./tables.ts";

const analyticsFeatureCode = "CURRENT_ARTICLE";
const outdated = () => new Refusal("题目已更新，请重新打开");

/** Without a word about which option is right. They are sorted, so their order doesn't tell either. */
export async function questionsOf(
  db: Queries,
  asked: Body<"/kq/seed/reading/question/list">,
): Promise<ReadingQuestion[]> {
  const { exercises } = await textOf(db, asked);
  return exercises.questions.map(({ id, ask: [stemEn, stemZh], options }) => ({
    questionUid: id,
    stemEn,
    stemZh,
    analyticsFeatureCode,
    options: options.toSorted(),
  }));
}

export async function answerQuestion(
  db: Queries,
  accountId: number,
  body: Body<"/kq/seed/reading/question/submit">,
): Promise<ReadingVerdict> {
  const { id: articleId, exercises } = await textOf(db, body);
  const question = exercises.questions.find(({ id }) => id === body.questionUid);
  if (!question?.options.includes(body.userAnswer)) throw outdated();
  const answer = body.userAnswer;
  await db
    .insert(articleAnswers)
    .values({ accountId, articleId, questionId: question.id, answer })
    .onConflictDoUpdate({
      target: [articleAnswers.accountId, articleAnswers.articleId, articleAnswers.questionId],
      set: { answer },
    });
  return { correct: answer === question.right, correctAnswer: question.right, explanationZh: question.why };
}

export async function clozeOf(db: Queries, asked: Body<"/kq/seed/reading/cloze/detail">): Promise<ClozeExercise> {
  const { id, version, exercises } = await textOf(db, asked);
  const { hash, segments, options } = exercises.cloze;
  return {
    available: segments.some(({ blankId }) => blankId),
    exerciseUid: id,
    exerciseVersion: version,
    definitionHash: hash,
    analyticsFeatureCode,
    segments,
    options: options.map((text) => ({ id: text, text })),
  };
}

export async function answerCloze(
  db: Queries,
  accountId: number,
  body: Body<"/kq/seed/reading/cloze/submit">,
): Promise<ClozeResult> {
  const { id: articleId, exercises } = await textOf(db, body);
  if (body.definitionHash !== exercises.cloze.hash) throw outdated();
  const blanks = judged(exercises.cloze, filledIn(body.userAnswer));
  await db
    .insert(articleClozes)
    .values({ accountId, articleId, blanks })
    .onConflictDoUpdate({ target: [articleClozes.accountId, articleClozes.articleId], set: { blanks } });
  return {
    correctCount: rightIn(blanks),
    blankCount: blanks.length,
    blanks,
    originalText: exercises.cloze.original,
  };
}

export const rightIn = (blanks: JudgedBlank[]) => blanks.filter(({ correct }) => correct).length;

const judged = ({ answers }: StoredExercises["cloze"], filled: Record<string, unknown>): JudgedBlank[] =>
  answers.map(({ blankId, word, why }) => ({
    blankId,
    correct: filled[blankId] === word,
    answer: word,
    explanationZh: why,
  }));

function filledIn(userAnswer: string): Record<string, unknown> {
  try {
    const filled: unknown = JSON.parse(userAnswer);
    if (filled && typeof filled === "object") return filled as Record<string, unknown>;
  } catch {
    // Refused below.
  }
  throw new Refusal("答案格式有误，请重新提交");
}
