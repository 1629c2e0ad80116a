import type { Content, SentenceBook, Token } from "@velmo/content";
import { and, eq, inArray, isNull, sql } from "drizzle-orm";
import type { Queries } from "../../database/migrate.ts";
import { keepUnits } from "../books/load.ts";
import { books, units } from "../books/tables.ts";
import { sentenceLists, sentences } from "./tables.ts";
import { storedTokens } from "./writing.ts";

type Line = { en: string; cn: string; tokens: Token[]; title?: [en: string, cn: string]; page?: number };

/** A unit of a word book has its lesson's sentences, or else the examples of its words. */
export async function loadUnitSentences(db: Queries, content: Pick<Content, "words" | "books">) {
  const examples = new Map(content.words.map(({ word, taught }) => [word, taught?.examples ?? []]));
  const texts = new Map<string, Line[]>();
  for (const { id, units: inBook } of content.books)
    for (const { name, words, lesson } of inBook)
      texts.set(
        `${id} ${name}`,
        lesson
          ? lesson.lines.map(([, en, cn, tokens], at) => ({ en, cn, tokens, title: at ? undefined : lesson.title }))
          : words.flatMap((word) =>
              examples.get(word)!.map(({ sentence, meaning, tokens }) => ({ en: sentence, cn: meaning, tokens })),
            ),
      );
  await loadTexts(db, texts);
}

export async function loadSentenceBooks(db: Queries, sentenceBooks: SentenceBook[]) {
  const texts = new Map<string, Line[]>();
  for (const [position, { id, name, cover, units: inBook }] of sentenceBooks.entries()) {
    const row = { name, cover: `/pictures/${cover}.svg`, kind: "sentence" as const, position };
    await db
      .insert(books)
      .values({ id: String(id), ...row })
      .onConflictDoUpdate({ target: books.id, set: row });
    await keepUnits(
      db,
      String(id),
      inBook.map((unit, at) => ({ name: unitName(unit.name, at) })),
    );
    for (const [at, { name: unit, scenes }] of inBook.entries())
      texts.set(
        `${id} ${unitName(unit, at)}`,
        scenes.flatMap(({ page, title, lines }) =>
          lines.map(([en, cn, tokens], place) => ({ en, cn, tokens, page, title: place ? undefined : title })),
        ),
      );
  }
  await loadTexts(db, texts);
}

/** As the units of the word books are called: "Unit 1 Hello". */
const unitName = ([en]: [string, string], at: number) => `Unit ${at + 1} ${en}`;

/** `texts` are found by "BOOK UNIT". What learners made of them stays. */
async function loadTexts(db: Queries, texts: Map<string, Line[]>) {
  const inSystemBooks = await db
    .select({ unitId: units.id, name: units.name, bookId: units.bookId })
    .from(units)
    .innerJoin(books, eq(books.id, units.bookId))
    .where(isNull(books.ownerId));
  const present = inSystemBooks.filter(({ bookId, name }) => texts.has(`${bookId} ${name}`));
  const found = present.flatMap(({ unitId, name, bookId }) =>
    texts.get(`${bookId} ${name}`)!.map((line, position) => ({ ...line, unitId, position })),
  );
  const tokens = await storedTokens(
    db,
    found.map((line) => line.tokens),
  );
  const rows = found.map(({ unitId, position, en, cn, page, title }, at) => ({
    unitId,
    position,
    en,
    cn,
    page,
    title: title?.join(" ") ?? "",
    tokens: tokens[at],
  }));
  const filled = [...new Set(rows.map(({ unitId }) => unitId))];
  await db.execute(
    sql`insert into sentence_lists (unit_id) select unnest(${sql.param(filled)}::int[]) on conflict do nothing`,
  );
  const unitIds = present.map(({ unitId }) => unitId);
  const printed = db
    .select({ id: sentenceLists.id })
    .from(sentenceLists)
    .where(and(inArray(sentenceLists.unitId, unitIds), isNull(sentenceLists.accountId)));
  await db.delete(sentences).where(inArray(sentences.listId, printed));
  await db.execute(sql`
    insert into sentences (list_id, position, en_content, meaning, title, page, tokens)
    select list.id, position, en, cn, title, page, tokens
    from jsonb_to_recordset(${JSON.stringify(rows)}::jsonb) as listed ("unitId" int, position int, en text, cn text, title text, page int, tokens jsonb)
    join sentence_lists list on list.unit_id = "unitId" and list.account_id is null`);
}
