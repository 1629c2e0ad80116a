import type { buildChapters, GradedBook, Token } from "@velmo/content";
import type { ChapterParagraph, OriginalAudioSpan, OriginalAudioTrack } from "@velmo/protocol";
import { createHash } from "node:crypto";
import { notInArray, sql } from "drizzle-orm";
import type { Queries } from "../../database/migrate.ts";
import { putCards, type Card } from "../library/cards.ts";
import { storedTokens } from "../sentences/writing.ts";
import { versionIdOf } from "./places.ts";
import { chapterBooks, chapterLevels, chapterPassages, type StoredBook, type StoredSentence } from "./tables.ts";

/** The value is an estimate, so a book is shown with a range. */
const around = 30;
const pictureUrl = (picture: string) => `/chapter-pictures/${picture}.webp`;
const recordingUrl = (file: string) => `/chapter-recordings/${file}`;

/** Brings the shelf of graded books up to the content. A book whose words have changed gets a new version. */
export async function loadChapters(turn: Queries, { levels, books }: ReturnType<typeof buildChapters>) {
  await turn.delete(chapterLevels);
  await turn
    .insert(chapterLevels)
    .values(levels.map(({ code, title, series }, position) => ({ code, title, position, series })));

  const kept = books.map(({ id }) => id);
  await turn.delete(chapterBooks).where(notInArray(chapterBooks.id, kept));
  const versions = new Map<string, string>();
  for (const [position, book] of books.entries()) {
    const passages = await passagesOf(turn, book);
    const [card, articles] = [cardOf(book), articlesOf(book)];
    // A book that has found a voice is still the same book.
    const hash = createHash("md5")
      .update(JSON.stringify([card, articles, passages]))
      .digest("hex");
    const { id, level, series } = book;
    const heard = articles.map((article, at) => ({ ...article, tracks: tracksOf(book.articles[at]!) }));
    const spans = new Map(book.articles.flatMap(spansOf));
    const [row] = await turn
      .insert(chapterBooks)
      .values({ id, level, series, position, hash, card, articles: heard })
      .onConflictDoUpdate({
        target: chapterBooks.id,
        set: {
          version: sql`${chapterBooks.version} + (${chapterBooks.hash} <> excluded.hash)::int`,
          level,
          series,
          position,
          hash,
          card,
          articles: heard,
        },
      })
      .returning();
    versions.set(id, versionIdOf(row!));
    await turn.delete(chapterPassages).where(sql`${chapterPassages.bookId} = ${id}`);
    await turn.insert(chapterPassages).values(
      passages.map((passage) => ({
        ...passage,
        spans: passage.sentenceIds.flatMap((sentence) => spans.get(sentence) ?? []),
      })),
    );
  }
  await putCards(
    turn,
    "CHAPTER_BOOK",
    books.map((book) => bookCard(book, versions.get(book.id)!)),
  );
  await putCards(
    turn,
    "CHAPTER_PASSAGE",
    books.flatMap((book) => articleCards(book, versions.get(book.id)!)),
  );
}

const cardOf = ({ id, level, series, title, summary, value, wordCount, articles, isTrue }: GradedBook): StoredBook => ({
  bookId: id,
  libraryLevelCode: level,
  seriesId: series,
  title: title[0],
  titleZh: title[1],
  summary: summary[0],
  summaryZh: summary[1],
  coverUrl: pictureUrl(`${id}-cover`),
  articleCount: articles.length,
  wordCount,
  trueStory: isTrue,
  difficultyMin: value - around,
  difficultyMax: value + around,
});

const articlesOf = ({ articles }: GradedBook) =>
  articles.map(({ id, title, chapterTitle, wordCount, passages }) => ({
    articleId: id,
    title: title[0],
    titleZh: title[1],
    chapterTitle,
    wordCount,
    passages: passages.map((passage) => ({
      id: passage.id,
      sentences: passage.sentences.length,
      pages: [passage.paragraphs[0]!.page, passage.paragraphs.at(-1)!.page] as [number, number],
    })),
  }));

type Recorded = GradedBook["articles"][number];
const trackIdOf = ({ id }: Recorded, edition: string) => `${id}-${edition}`;
const inMs = (seconds: number) => Math.round(seconds * 1000);
const tracksOf = (article: Recorded) =>
  article.tracks.map(({ edition, title, file, seconds }): OriginalAudioTrack => ({
    trackId: trackIdOf(article, edition),
    title,
    audioUrl: recordingUrl(file),
    durationMs: inMs(seconds),
  }));
/** By sentence: where each edition says it. */
function spansOf(article: Recorded) {
  const found = new Map<string, OriginalAudioSpan[]>();
  for (const { edition, file, spans } of article.tracks)
    for (const { sentence, start, end, words } of spans)
      found.set(sentence, [
        ...(found.get(sentence) ?? []),
        {
          sentenceId: sentence,
          trackId: trackIdOf(article, edition),
          editionId: edition,
          audioUrl: recordingUrl(file),
          startMs: inMs(start),
          endMs: inMs(end),
          title: article.title[0],
          words: words.map(([at, from]) => ({ at, startMs: inMs(from) })),
        },
      ]);
  return [...found];
}

async function passagesOf(turn: Queries, { id: bookId, articles }: GradedBook) {
  const sentences = articles.flatMap(({ passages }) => passages.flatMap((passage) => passage.sentences));
  const tokens = await storedTokens(
    turn,
    sentences.map((sentence) => sentence.tokens as (Token & { id?: number })[]),
  );
  const stored = new Map(
    sentences.map((sentence, at): [string, StoredSentence] => [
      sentence.id,
      {
        sentenceId: sentence.id,
        paragraphId: sentence.paragraph,
        text: sentence.en,
        translation: sentence.zh,
        tokens: tokens[at]!.map((token) => ({ ...token, word: token.text })),
        names: sentence.names.map(({ lemma, meaning, spans }) => ({ id: 0, lemma, meaningZh: meaning, spans })),
        startChar: sentence.start,
        endChar: sentence.end,
        ...(sentence.italics.length && { italics: sentence.italics }),
        ...(sentence.quoted && { quoted: sentence.quoted }),
      },
    ]),
  );
  return articles.flatMap(({ id: articleId, passages }) => {
    let before = 0;
    return passages.map((passage, position) => {
      const sentenceIds = passage.sentences.map(({ id }) => id);
      const row = {
        id: passage.id,
        bookId,
        articleId,
        position,
        before,
        sentenceIds,
        paragraphs: passage.paragraphs.map((paragraph): ChapterParagraph => {
          const { id: paragraphId, kind, page, text } = paragraph;
          if (paragraph.kind === "image")
            return { paragraphId, kind, page, text, imageUrl: pictureUrl(paragraph.picture) };
          return {
            paragraphId,
            kind,
            page,
            text,
            ...(paragraph.presentation && { presentation: paragraph.presentation }),
          };
        }),
        sentences: sentenceIds.map((id) => stored.get(id)!),
      };
      before += sentenceIds.length;
      return row;
    });
  });
}

const placeOf = ({ id, level, series }: GradedBook, versionId: string) => ({
  bookId: id,
  versionId,
  libraryLevelCode: level,
  seriesId: series,
});
const bookCard = (book: GradedBook, versionId: string): Card => {
  const { coverUrl, title, titleZh, ...rest } = cardOf(book);
  return {
    id: book.id,
    title: titleZh,
    titleEn: title,
    coverUrl,
    find: book.find,
    search: [...book.summary, ...book.articles.flatMap((article) => article.title)].join(" "),
    fields: { ...rest, ...placeOf(book, versionId), summaryZh: book.summary[1], summaryEn: book.summary[0] },
  };
};
/** A chapter is found by each of its sentences. */
const articleCards = (book: GradedBook, versionId: string): Card[] =>
  book.articles.map(({ id, title, wordCount, passages }, at) => ({
    id,
    title: title[1],
    titleEn: title[0],
    coverUrl: pictureUrl(`${book.id}-cover`),
    search: passages.flatMap(({ sentences }) => sentences.map(({ en, zh }) => `${en} ${zh}`)).join(" "),
    fields: {
      ...placeOf(book, versionId),
      articleId: id,
      passageId: passages[0]!.id,
      wordCount,
      // A chapter may be called like its book.
      summary: `${book.title[1]} · 第\u00a0${at + 1}\u00a0章`,
      summaryZh: `${book.title[1]} · 第\u00a0${at + 1}\u00a0章`,
    },
  }));
