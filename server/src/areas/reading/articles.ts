/*
 * Serves the reading articles: lists and the home page as cards, the full text with a learner's
 * marks, and changes to favourites and sentences. A story can have several tellings, each a row of
 * its own, and the row whose id equals its `story` is the first of them. Favourites are kept per
 * story, but reading progress per row, and much of the code below depends on keeping the two ids
 * apart. Lists pass through `offered` for the learner's range, become cards in `cardsOf`, and are
 * then ranked by scores that are looked up by story.
 */
import type { ArticleCard, ArticleDetail, Body } from "@velmo/protocol";
import { and, asc, eq, inArray, ne, type SQL } from "drizzle-orm";
import type { Queries } from "../../database/migrate.ts";
import { Refusal } from "../../http/refusal.ts";
import { studyDay } from "../../clock.ts";
import { marksOf, setFavourite } from "../library/marks.ts";
import { scoresFor, shelfFor } from "../library/suits.ts";
import { tokenMarks } from "../sentences/reading.ts";
import { daysBetween } from "../study/days.ts";
import { changeSentence, sentenceMarks } from "../library/sentences.ts";
import { levelOf } from "./load.ts";
import { offered, type Mode, type Range } from "./offer.ts";
import { rangeOf } from "./range.ts";
import { articleReadings, articles } from "./tables.ts";

/**
 * The columns that a card needs; the paragraphs are left out, so lists do not load whole texts.
 * `Listed` follows these keys by itself.
 */
const listed = {
  id: articles.id,
  story: articles.story,
  category: articles.category,
  value: articles.value,
  version: articles.version,
  updatedAt: articles.updatedAt,
  card: articles.card,
};
type Listed = { [Column in keyof typeof listed]: (typeof articles.$inferSelect)[Column] };

/** As lists show them to this learner, or to a visitor. */
export async function cardsOf(db: Queries, accountId: number | undefined, texts: Listed[]): Promise<ArticleCard[]> {
  const ids = texts.map(({ id }) => id);
  // Asked by story, so all tellings show the same favourite flag; the readings below are asked by
  // article id, so each telling has its own progress.
  const marks = await marksOf(db, accountId, "READING", [...new Set(texts.map(({ story }) => story))]);
  // A visitor has no readings, and an empty list needs no query.
  const readings =
    accountId === undefined || !ids.length
      ? []
      : await db
          .select()
          .from(articleReadings)
          .where(and(eq(articleReadings.accountId, accountId), inArray(articleReadings.articleId, ids)));
  // Keeps the order of `texts`, which `articleDetail` relies on. The stored card is spread first
  // so that the fields computed here win over any of the same name in it.
  return texts.map(({ id, story, category, value, version, updatedAt, card }) => ({
    ...card,
    contentType: "READING",
    articleUid: id,
    bodyVersion: version,
    categoryUid: category,
    updateTime: updatedAt.toISOString(),
    lexileOfficial: false,
    ...levelOf({ value }),
    analyticsFeatureCode: "CURRENT_ARTICLE",
    progressPercent: readings.find(({ articleId }) => articleId === id)?.percent ?? 0,
    favoriteFlag: marks.get(story)?.favoriteFlag ?? 0,
  }));
}

const inOrder = (db: Queries, which?: SQL) =>
  db.select(listed).from(articles).where(which).orderBy(asc(articles.position));

export async function articleList(
  db: Queries,
  accountId: number,
  { categoryUid, difficultyMode = "FIT", pageNum = 1, pageSize = 20 }: Body<"/kq/seed/reading/article/list">,
  today: string,
) {
  const range = await rangeOf(db, accountId);
  const texts = offered(await inOrder(db, eq(articles.category, categoryUid)), difficultyMode, range);
  const [cards, suits] = await Promise.all([
    cardsOf(db, accountId, texts),
    scoresFor(db, accountId, ["READING"], today),
  ]);
  // The score belongs to the story while the card carries the article id, hence the way back
  // through `texts`. Each card was made from one of them, so the search finds its text.
  const shelf = shelfFor(cards, ({ articleUid, progressPercent }) => ({
    score: suits(texts.find(({ id }) => id === articleUid)!.story),
    isDone: progressPercent === 100,
  }));
  // Pages count from 1 and are cut only after the ranking, which needs every card: page 2 of 20
  // takes places 20 to 39. With 41 texts there are 3 pages.
  const list = shelf.slice((pageNum - 1) * pageSize, pageNum * pageSize);
  return { list, pageNum, pageSize, pages: Math.ceil(texts.length / pageSize), total: texts.length };
}

/** The stories whose first telling is at her level, for that one's words are searched and its page is opened; and how hard a text may be for her. */
export async function withinRange(db: Queries, accountId: number) {
  const range = await rangeOf(db, accountId);
  const first = (await inOrder(db)).filter(({ id, story }) => id === story);
  // Unlike the home page, this does not fall back to harder texts, so the list may be empty.
  return { articles: offered(first, "FIT", range).map(({ id }) => id), hardest: range.highest };
}

const mostRecommended = 6;

/** What the home of the media tab shows of the articles. */
export async function readingHome(db: Queries, accountId: number | undefined, now: Date) {
  const today = studyDay(now);
  const range = await rangeOf(db, accountId);
  const all = await inOrder(db);
  const counts = new Map<string, number>();
  // Counts stories, not tellings: a story told at three levels adds one. A category without a
  // first telling has no entry at all.
  for (const { category, id, story } of all) if (id === story) counts.set(category, (counts.get(category) ?? 0) + 1);
  const texts = offeredFirst(all, range);
  const [cards, suits] = await Promise.all([
    cardsOf(db, accountId, texts),
    scoresFor(db, accountId, ["READING"], today),
  ]);
  const scores = new Map(texts.map(({ id, story }) => [id, suits(story)]));
  const scoreOf = ({ articleUid }: ArticleCard) => scores.get(articleUid) ?? 0;
  const marks = await marksOf(
    db,
    accountId,
    "READING",
    texts.map(({ story }) => story),
  );
  const storyOf = new Map(texts.map(({ id, story }) => [id, story]));
  const wasRead = ({ articleUid, progressPercent }: ArticleCard) => {
    const touchedAt = marks.get(storyOf.get(articleUid)!)?.touchedAt;
    // A text finished today does not count as read until the next study day. Otherwise finishing
    // it would move it back in today's choice, and another could take its place.
    return progressPercent === 100 && !!touchedAt && studyDay(touchedAt) < today;
  };
  const chosen = ofToday(cards, { scoreOf, wasRead }, today);
  // Compares the card objects themselves, which works because `ofToday` hands back the same ones.
  // The copies with a new `updateTime` are made only afterwards.
  const fresh = cards.filter((card) => card.progressPercent < 100 && !chosen.includes(card));
  // Texts already begun may turn up twice, since `continueReading` leaves out neither today's
  // articles nor the recommended ones.
  return {
    counts,
    currentAffairs: chosen.map((card) => ({ ...card, updateTime: now.toISOString() })),
    recommended: shelfFor(oneOfEach(fresh), (card) => ({ score: scoreOf(card), isDone: false })).slice(
      0,
      mostRecommended,
    ),
    continueReading: cards.filter(({ progressPercent }) => progressPercent > 0 && progressPercent < 100),
    range,
  };
}

const todays = 2;
/** So many days go by before the same text may be today's again. */
const turns = 7;

/**
 * Today's articles: another part of the shelf each day, and of it those that hold most of her words. She finds them all
 * day long, also when she has read them.
 */
export function ofToday<Card>(
  cards: readonly Card[],
  { scoreOf, wasRead }: { scoreOf: (card: Card) => number; wasRead: (card: Card) => boolean },
  today: string,
): Card[] {
  // Nine days after the fixed date the turn is 2: places 2, 9 and 16 wait 0 days, place 3 waits 1,
  // and place 1 waits 6. The rotation goes by place, so the cards must come in a steady order from
  // day to day.
  const turn = daysBetween("2026-01-01", today) % turns;
  // A remainder in JavaScript keeps the sign of the left side, so 7 is added before the second
  // one: place 0 at turn 2 gives -2, then 5.
  const waits = (place: number) => (((place - turn) % turns) + turns) % turns;
  // The wait decides first, then unread before read, then the higher score. On a short shelf the
  // group of the day may hold a single card; with 8 cards at turn 2 it is place 2 alone, and the
  // second article comes from the group of the next day.
  return cards
    .map((card, place) => ({ card, wait: waits(place), isDone: wasRead(card) }))
    .sort((a, b) => a.wait - b.wait || Number(a.isDone) - Number(b.isDone) || scoreOf(b.card) - scoreOf(a.card))
    .slice(0, todays)
    .map(({ card }) => card);
}

/** What suits her, or all there is for a range that nothing lies in. */
function offeredFirst(texts: Listed[], range: Range) {
  const modes: Mode[] = ["FIT", "CHALLENGE", "ALL"];
  // The modes are tried in this order and the first that yields a text wins; an empty list comes
  // back only if none does.
  return modes.map((mode) => offered(texts, mode, range)).find(({ length }) => length) ?? [];
}

/** One of each category, then a second of each. */
function oneOfEach(cards: ArticleCard[]) {
  const before = new Map<string, number>();
  const turns = cards.map((card) => {
    const turn = before.get(card.categoryUid) ?? 0;
    before.set(card.categoryUid, turn + 1);
    return { card, turn };
  });
  // Relies on the sort being stable. Categories A, A, B, A, B get turns 0, 1, 0, 2, 1 and come out
  // as A, B, A, B, A, with the former order kept inside each turn.
  return turns.sort((a, b) => a.turn - b.turn).map(({ card }) => card);
}

/** The whole text. Favourites and searches name the story, which is the text of the same id. */
export async function textOf(db: Queries, { articleUid }: { articleUid: string }) {
  const [text] = await db.select().from(articles).where(eq(articles.id, articleUid));
  if (!text) throw new Refusal("这篇文章已经下架");
  return text;
}

export async function articleDetail(
  db: Queries,
  accountId: number,
  asked: Body<"/kq/seed/reading/article/detail">,
): Promise<ArticleDetail> {
  const text = await textOf(db, asked);
  // The other tellings of the same story, without the one that was asked for.
  const others = await inOrder(db, and(eq(articles.story, text.story), ne(articles.id, text.id)));
  // The requested text goes in first, and `cardsOf` keeps the order, so the first card is the
  // article and the rest are its other versions.
  const [[article, ...otherVersions], marks, [reading]] = await Promise.all([
    cardsOf(db, accountId, [text, ...others]),
    sentenceMarks(db, accountId, "READING", text.id),
    db
      .select({ lastSentence: articleReadings.lastSentence })
      .from(articleReadings)
      .where(and(eq(articleReadings.accountId, accountId), eq(articleReadings.articleId, text.id))),
  ]);
  // Looks up the marks for the tokens of the whole text in one call; the function it returns is
  // then applied line by line.
  const marked = await tokenMarks(
    db,
    accountId,
    text.paragraphs.flat().map(({ tokens }) => tokens),
  );
  return {
    article: article!,
    paragraphs: text.paragraphs.map((lines, at) => ({
      paragraphUid: String(at + 1),
      sentences: lines.map((line) => {
        // A sentence she has never marked gets flag 0 and an empty score.
        const { favoriteFlag = 0, scoreInfo = "" } = marks.get(line.sentenceUid) ?? {};
        return { ...line, tokens: marked(line.tokens), favoriteFlag, scoreInfo };
      }),
    })),
    otherVersions,
    progress: { lastSentenceUid: reading?.lastSentence ?? "" },
  };
}

export async function favourArticle(
  db: Queries,
  accountId: number,
  { targetUid, favoriteFlag }: Body<"/kq/seed/reading/favorite/update">,
  now: Date,
) {
  // The flag is stored under the story, so marking one telling as a favourite marks them all. An
  // unknown id is refused before anything is stored.
  const { story } = await textOf(db, { articleUid: targetUid });
  return setFavourite(db, accountId, { kind: "READING", id: story }, favoriteFlag, now);
}

export async function changeArticleSentence(
  db: Queries,
  accountId: number,
  body: Body<"/kq/seed/reading/sentence/relation/update">,
  now: Date,
) {
  const text = await textOf(db, body);
  // The sentence must still be in the stored text. Its wording, translation and tokens are then
  // taken from there and not from the request, which only names it.
  const line = text.paragraphs.flat().find(({ sentenceUid }) => sentenceUid === body.sentenceUid);
  if (!line) throw new Refusal("原文已更新，请重新打开文章");
  const { favoriteFlag, actionType, score = 0, scoreInfo = "", ossUrl, stUrl } = body;
  // `practice` carries a result only when the request has an `actionType`; without one, a score
  // sent along is ignored and just the favourite flag is passed on.
  return changeSentence(
    db,
    accountId,
    {
      contentType: "READING",
      contentId: text.id,
      sentenceId: line.sentenceUid,
      place: { articleUid: text.id, bodyVersion: text.version, sentenceUid: line.sentenceUid },
      sentence: line.english,
      sentenceCn: line.chinese,
      tokens: line.tokens,
      programTitle: text.card.titleZh,
      coverUrl: text.card.coverUrl,
    },
    { favoriteFlag, practice: actionType && { score, scoreInfo, ossUrl, stUrl } },
    now,
  );
}
