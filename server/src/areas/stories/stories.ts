import type { Body, ThemeCase, ThemeEpisode, ThemeLevel, ThemeSeries } from "@velmo/protocol";
import { refusal } from "@velmo/rules";
import { and, asc, count, eq } from "drizzle-orm";
import type { Queries } from "../../database/migrate.ts";
import { Refusal } from "../../http/refusal.ts";
import { marksOf, noteStudy, setFavourite } from "../library/marks.ts";
import { tokenMarks } from "../sentences/reading.ts";
import { changeSentence, sentenceMarks } from "../library/sentences.ts";
import { episodeId, gameplayOf, isEndingOpen, lastEpisode, type Case } from "./gameplay.ts";
import { storyAttempts, storyCases, storySeries, storyTasks, storyTexts } from "./tables.ts";

const gone = () => new Refusal("这个故事已经下架");

export async function seriesOf(db: Queries, accountId: number, id: string): Promise<ThemeSeries> {
  const [found] = await db.select().from(storySeries).where(eq(storySeries.id, id));
  if (!found) throw gone();
  const { kind, series } = found;
  const cases = await db.select().from(storyCases).where(eq(storyCases.series, id)).orderBy(asc(storyCases.position));
  const marks = await marksOf(db, accountId, "THEME_SERIES", [id]);
  return {
    gameplayType: kind,
    titleZh: series.title[1],
    titleEn: series.title[0],
    summaryZh: series.summary[1],
    summaryEn: series.summary[0],
    bannerUrl: series.banner.address,
    squareCoverUrl: series.cover.address,
    favoriteFlag: marks.get(id)?.favoriteFlag ?? 0,
    cases: cases.map(({ id: caseUid, story: { title, cover, episodes } }) => ({
      caseUid,
      coverUrl: cover.address,
      titleZh: title[1],
      titleEn: title[0],
      episodeCount: episodes.length,
    })),
  };
}

/** A case with everything that is right in it. */
export async function caseOf(db: Queries, id: string): Promise<Case> {
  const [found] = await db
    .select({ of: storyCases, kind: storySeries.kind })
    .from(storyCases)
    .innerJoin(storySeries, eq(storySeries.id, storyCases.series))
    .where(eq(storyCases.id, id));
  if (!found) throw gone();
  return { ...found.of, kind: found.kind };
}

/** What she has done in a case. */
export async function doneIn(db: Queries, accountId: number, caseId: string) {
  const solving = await db
    .select()
    .from(storyTasks)
    .where(and(eq(storyTasks.accountId, accountId), eq(storyTasks.caseId, caseId)));
  const attempts = await db
    .select()
    .from(storyAttempts)
    .where(and(eq(storyAttempts.accountId, accountId), eq(storyAttempts.caseId, caseId)))
    .orderBy(asc(storyAttempts.id));
  return { solving, attempts };
}

export async function gameplay(db: Queries, accountId: number, asked: Body<"/kq/seed/theme-story/gameplay">) {
  const of = await caseOf(db, asked.caseUid);
  const { solving, attempts } = await doneIn(db, accountId, of.id);
  return gameplayOf(of, solving, attempts, asked.episodeUid ? placeOf(asked.episodeUid).episode : undefined);
}

export async function caseDetail(db: Queries, accountId: number, id: string): Promise<ThemeCase> {
  const { kind, story } = await caseOf(db, id);
  const { attempts } = await doneIn(db, accountId, id);
  const uids = story.episodes.map((_, at) => episodeId(id, at + 1));
  const marks = await marksOf(db, accountId, "THEME_CASE", [id]);
  const read = await marksOf(db, accountId, "THEME_EPISODE", uids);
  const isOpen = isEndingOpen(attempts);
  return {
    gameplayType: kind,
    titleZh: story.title[1],
    titleEn: story.title[0],
    summaryZh: story.summary[1],
    summaryEn: story.summary[0],
    coverUrl: story.cover.address,
    favoriteFlag: marks.get(id)?.favoriteFlag ?? 0,
    episodes: story.episodes.map(({ title, picture }, at) => {
      const isSealed = at + 1 === lastEpisode && !isOpen;
      return {
        episodeUid: uids[at]!,
        episodeNo: at + 1,
        ...(isSealed ? { titleZh: "结局", titleEn: "The End" } : { titleZh: title[1], titleEn: title[0] }),
        coverUrl: (picture ?? story.cover).address,
        progressPercent: read.get(uids[at]!)?.progressPercent ?? 0,
      };
    }),
  };
}

/** "night-train-ep-3" is the third episode of the night train. */
function placeOf(episodeUid: string) {
  const [, caseId, episode] = /^(.+)-ep-(\d)$/.exec(episodeUid) ?? [];
  if (!caseId) throw gone();
  return { caseId, episode: Number(episode) };
}
const anchorOf = (sentenceUid: unknown) => /-(a\d+)$/.exec(String(sentenceUid))?.[1];

/** An episode's text, if she may read it by now. */
async function textOf(db: Queries, accountId: number, episodeUid: string, levelCode: ThemeLevel) {
  const { caseId, episode } = placeOf(episodeUid);
  const of = await caseOf(db, caseId);
  if (episode === lastEpisode && !isEndingOpen((await doneIn(db, accountId, caseId)).attempts))
    throw new Refusal(refusal("endingSealed"));
  const [text] = await db
    .select()
    .from(storyTexts)
    .where(
      and(
        eq(storyTexts.caseId, caseId),
        eq(storyTexts.episode, episode),
        eq(storyTexts.level, levelCode.toLowerCase()),
      ),
    );
  if (!text) throw gone();
  return { of, ...text };
}

export async function episodeText(
  db: Queries,
  accountId: number,
  { episodeUid, levelCode = "FIT" }: Body<"/kq/seed/theme-story/episode/learning">,
): Promise<ThemeEpisode> {
  const { of, episode, paragraphs, version } = await textOf(db, accountId, episodeUid, levelCode);
  const marks = await sentenceMarks(db, accountId, "THEME_EPISODE", episodeUid);
  const { title, cover, episodes } = of.story;
  const { title: name, picture = cover } = episodes[episode - 1]!;
  const mine = (await marksOf(db, accountId, "THEME_EPISODE", [episodeUid])).get(episodeUid);
  const anchor = anchorOf(mine?.place?.lastSentenceUid);
  const lines = paragraphs.flatMap((paragraph) => paragraph.lines);
  const marked = await tokenMarks(
    db,
    accountId,
    lines.map(({ tokens }) => tokens),
  );
  return {
    theme: { gameplayType: of.kind, caseUid: of.id, titleZh: title[1] },
    episodeUid,
    levelCode,
    article: { titleEn: name[0], titleZh: name[1], cover: picture.address, bodyVersion: version },
    paragraphs: paragraphs.map((paragraph, at) => ({
      paragraphUid: String(at + 1),
      imageUrl: paragraph.picture.address,
      imageText: paragraph.picture.alt,
      sentences: paragraph.lines.map((line) => {
        const { favoriteFlag = 0, scoreInfo = "" } = marks.get(line.sentenceUid) ?? {};
        return { ...line, tokens: marked(line.tokens), favoriteFlag, scoreInfo };
      }),
    })),
    progress: {
      lastSentenceUid: lines.find(({ sentenceUid }) => anchor && anchorOf(sentenceUid) === anchor)?.sentenceUid ?? "",
      progressPercent: mine?.progressPercent ?? 0,
    },
  };
}

/** An episode is done when its tasks are; until then reading to the end is nearly there. */
export async function noteStoryProgress(
  db: Queries,
  accountId: number,
  body: Body<"/kq/seed/theme-story/progress/update">,
  now: Date,
) {
  const { episodeUid, levelCode, sentenceUid, progressPercent, completedFlag } = body;
  const { of, episode, paragraphs } = await textOf(db, accountId, episodeUid, levelCode);
  const { solving, attempts } = await doneIn(db, accountId, of.id);
  const { completedCount, totalCount } = gameplayOf(of, solving, attempts, episode);
  const isDone = completedFlag === 1 && completedCount === totalCount;
  const isThere = paragraphs.some(({ lines }) => lines.some((line) => line.sentenceUid === sentenceUid));
  const place = { levelCode, ...(isThere && { lastSentenceUid: sentenceUid }) };
  const percent = isDone ? 100 : Math.min(99, progressPercent);
  // Between two episodes it is the case that she goes on with.
  if (isDone)
    await noteStudy(db, accountId, { kind: "THEME_CASE", id: of.id, percent: (100 * episode) / lastEpisode }, now);
  await noteStudy(db, accountId, { kind: "THEME_EPISODE", id: episodeUid, percent, place }, now);
  return { analyticsTaskCompleted: isDone };
}

export async function changeStorySentence(
  db: Queries,
  accountId: number,
  body: Body<"/kq/seed/theme-story/sentence/relation/update">,
  now: Date,
) {
  const { episodeUid, levelCode, sentenceUid } = body;
  const { of, paragraphs } = await textOf(db, accountId, episodeUid, levelCode);
  const line = paragraphs.flatMap(({ lines }) => lines).find((one) => one.sentenceUid === sentenceUid);
  if (!line) throw new Refusal("原文已更新，请重新打开本集");
  const { favoriteFlag, actionType, score = 0, scoreInfo = "", ossUrl, stUrl } = body;
  return changeSentence(
    db,
    accountId,
    {
      contentType: "THEME_EPISODE",
      contentId: episodeUid,
      sentenceId: sentenceUid,
      place: { caseUid: of.id, episodeUid, levelCode, sentenceUid },
      sentence: line.english,
      sentenceCn: line.chinese,
      tokens: line.tokens,
      programTitle: of.story.title[1],
      coverUrl: of.story.cover.address,
    },
    { favoriteFlag, practice: actionType && { score, scoreInfo, ossUrl, stUrl } },
    now,
  );
}

export async function favourStory(
  db: Queries,
  accountId: number,
  { targetType, targetUid, favoriteFlag }: Body<"/kq/seed/theme-story/favorite/update">,
  now: Date,
) {
  const table = targetType === "CASE" ? storyCases : storySeries;
  const [found] = await db.select({ found: count() }).from(table).where(eq(table.id, targetUid));
  if (!found?.found) throw gone();
  const kind = targetType === "CASE" ? "THEME_CASE" : "THEME_SERIES";
  return setFavourite(db, accountId, { kind, id: targetUid }, favoriteFlag, now);
}
