import { articleCategories, type ArticleText } from "@velmo/content";
import { createHash } from "node:crypto";
import { notInArray, sql } from "drizzle-orm";
import type { Queries } from "../../database/migrate.ts";
import { putCards } from "../library/cards.ts";
import { storedLines } from "../sentences/storedLines.ts";
import { articles, type StoredCard, type StoredExercises, type StoredLine } from "./tables.ts";

type Row = Omit<typeof articles.$inferInsert, "version">;

/** Brings the texts to read up to the content. A text whose words have changed gets a new version. */
export async function loadArticles(turn: Queries, { texts }: { texts: ArticleText[] }) {
  const lines = texts.flatMap(({ paragraphs }) => paragraphs.flat());
  const stored = await storedLines(turn, lines);
  const rows = texts.map((text, position): Row => {
    const card: StoredCard = {
      titleEn: text.title[0],
      titleZh: text.title[1],
      summaryEn: text.summary[0],
      summaryZh: text.summary[1],
      coverUrl: `/articles/${text.article}.svg`,
      estimatedReadSeconds: text.seconds,
      wordCount: text.wordCount,
    };
    const paragraphs = text.paragraphs.map((paragraph) =>
      paragraph.map((line): StoredLine => ({ sentenceUid: line.id, ...stored.get(line)! })),
    );
    const exercises: StoredExercises = {
      questions: text.questions.map((question) => ({ id: hashOf(question.ask).slice(0, 12), ...question })),
      cloze: { hash: hashOf(text.cloze), ...text.cloze },
    };
    const { id, article, category, value } = text;
    const hash = hashOf([card, paragraphs, exercises, value]);
    return { id, story: article, category, position, value, hash, card, paragraphs, exercises };
  });
  await store(turn, rows);
  await putCards(turn, "READING", catalogueCards(texts));
}

const hashOf = (value: unknown) => createHash("md5").update(JSON.stringify(value)).digest("hex");

async function store(turn: Queries, rows: Row[]) {
  await turn.delete(articles).where(
    notInArray(
      articles.id,
      rows.map(({ id }) => id),
    ),
  );
  const isNew = sql`articles.hash <> excluded.hash`;
  await turn
    .insert(articles)
    .values(rows)
    .onConflictDoUpdate({
      target: articles.id,
      set: {
        version: sql`articles.version + (${isNew})::int`,
        updatedAt: sql`case when ${isNew} then now() else articles.updated_at end`,
        story: sql`excluded.story`,
        category: sql`excluded.category`,
        position: sql`excluded.position`,
        value: sql`excluded.value`,
        hash: sql`excluded.hash`,
        card: sql`excluded.card`,
        paragraphs: sql`excluded.paragraphs`,
        exercises: sql`excluded.exercises`,
      },
    });
}

/** A story stands once in the lists of many kinds, however often it is told. */
function catalogueCards(texts: ArticleText[]) {
  const categories = new Map(articleCategories().map(({ id, name, english }) => [id, `${name} ${english}`]));
  return texts
    .filter(({ id, article }) => id === article)
    .map(({ id, category, title, summary, find, value, seconds, wordCount, paragraphs }) => ({
      id,
      title: title[1],
      titleEn: title[0],
      find,
      search: [categories.get(category), summary, ...paragraphs.flat().map(({ en, zh }) => [en, zh])].flat().join(" "),
      coverUrl: `/articles/${id}.svg`,
      fields: {
        articleUid: id,
        titleZh: title[1],
        summaryZh: summary[1],
        summaryEn: summary[0],
        ...levelOf({ value }),
        estimatedReadSeconds: seconds,
        wordCount,
        analyticsFeatureCode: "CURRENT_ARTICLE",
      },
    }));
}

/** The value is an estimate, so a text is shown with a range. */
const around = 50;
export const levelOf = ({ value }: { value: number }) => ({ lexileMin: value - around, lexileMax: value + around });
