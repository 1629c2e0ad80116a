/*
 * Brings kept sentences from films, articles, stories and chapters into one shape, makes exercise
 * questions of them and sends changes to the call that fits their kind. A raw record first goes
 * through `normalizeFavoriteSentence`; the later steps rely on its defaults and don't look at
 * other spellings again. Loading everything goes page by page and uses `buildFavoriteIdentity` to
 * drop repeats before `favoriteToQuestion` runs. A question keeps the fields of its sentence apart
 * from `id`, so `changeKeptSentence` accepts either. Nothing is remembered here between calls.
 */
import type { Body, ListKind, SentenceEvalScore, ThemeLevel } from "@velmo/protocol";
import { printedWords, splitLookupTokens, type LookupToken } from "@velmo/rules";
import { ApiError } from "../core/ApiError";
import { updateChapterFavorite } from "../core/calls/chapters";
import { listFavoriteSentences } from "../core/calls/library";
import { changeProgramLine } from "../core/calls/media";
import { changeArticleSentence } from "../core/calls/reading";
import { changeEpisodeSentence } from "../core/calls/stories";
import { plainText } from "./markup";

type Raw = Record<string, unknown>;

/**
 * Each field with the spellings it may arrive under, tried from left to right. The keys also make
 * up the text fields of `FavoriteSentence`, so a new entry here adds a field there.
 */
const texts = {
  bookId: ["bookId"],
  versionId: ["versionId"],
  articleId: ["articleId"],
  passageId: ["passageId"],
  chapterSentenceId: ["chapterSentenceId"],
  articleUid: ["articleUid"],
  sentenceUid: ["sentenceUid"],
  seriesUid: ["seriesUid"],
  caseUid: ["caseUid"],
  episodeUid: ["episodeUid"],
  levelCode: ["levelCode"],
  channelId: ["channelId", "channel_id"],
  videoId: ["videoId", "video_id", "youtubeVideoId"],
  programTitle: ["programTitle", "videoTitle", "title"],
  cover: ["coverUrl", "cover", "thumbnailUrl"],
  sentenceMd5: ["sentenceMd5", "sentence_md5", "md5"],
  en: ["sentence", "sentenceEn", "content", "text", "en"],
  zh: ["sentenceCn", "sentenceZh", "translation", "cn", "zh"],
  latestOssUrl: ["latestOssUrl", "latest_oss_url"],
  latestStUrl: ["latestStUrl", "latest_st_url"],
  lastPracticeTime: ["lastPracticeTime", "last_practice_time"],
  updateTime: ["updateTime", "update_time"],
} as const;
/**
 * The same for numbers. A plain `id` counts as the relation's number only when neither of the two
 * longer names has a value.
 */
const numbers = {
  bodyVersion: ["bodyVersion"],
  relationId: ["relationId", "relation_id", "id"],
  sentenceIndex: ["sentenceIndex", "sentence_index", "index"],
  favoriteFlag: ["favoriteFlag", "favorite_flag"],
  readFlag: ["readFlag", "read_flag"],
  readCount: ["readCount", "read_count"],
  practiceCount: ["practiceCount", "practice_count"],
  bestScore: ["bestScore", "best_score"],
  latestScore: ["latestScore", "latest_score"],
} as const;

const contentTypes = ["VIDEO", "READING", "THEME_EPISODE", "CHAPTER_SENTENCE"] as const;

/** A sentence that the learner has kept, from whatever medium. What its medium doesn't know is "" or 0. */
export type FavoriteSentence = Record<keyof typeof texts, string> &
  Record<keyof typeof numbers, number> & {
    /**
     * For a film's line this is the relation's number if there is one, so it can't serve to find
     * repeats; `buildFavoriteIdentity` does that.
     */
    id: string;
    contentType: (typeof contentTypes)[number];
    /** Seconds; `end` is not a number when nobody knows it. */
    start: number;
    end: number;
    scoreInfo: number[];
    scoreDetail: SentenceEvalScore["scoreDetail"];
    /**
     * Left as it came, as JSON text or already parsed; `parseSentenceTokens` copes with both.
     */
    detailJson: unknown;
    words: LookupToken[];
    /**
     * The addresses in here are web addresses or "", and `start` and `end` repeat the values
     * above.
     */
    audioDescriptor: {
      sentenceAudioUrl: string;
      programAudioUrl: string;
      mediaUrl: string;
      mediaType: string;
      start: number;
      end: number;
    };
  };

/** The first field that says something; 0 and false do. */
export const pickFirstField = (record: Raw, keys: readonly string[], otherwise: unknown = "") =>
  keys.map((key) => record[key]).find((value) => value !== undefined && value !== null && value !== "") ?? otherwise;

/**
 * `Number(null)` would be 0, so null is turned into undefined first and gets the default. An empty
 * text still gives 0.
 */
export const numberOrDefault = (value: unknown, otherwise = 0) =>
  Number.isFinite(Number(value ?? undefined)) ? Number(value) : otherwise;

/** 62.5 from 62.5, "62.5" or "01:02,5". */
export function secondsFromTime(value: unknown, otherwise = 0) {
  // Plain numbers and numeric texts end here, "" as 0; what is left is either a clock time or
  // unreadable.
  if (value !== undefined && Number.isFinite(Number(value))) return Number(value);
  // The decimal comma becomes a point before the split: "01:02,5" gives 1 and 2.5.
  const parts = String(value ?? "")
    .replace(",", ".")
    .split(":")
    .map(Number);
  // Without a colon there is just one part, and the default is returned. Otherwise each step
  // multiplies by 60: 1:02:03 goes 1, 62, 3723.
  return parts.length < 2 || !parts.every(Number.isFinite)
    ? otherwise
    : parts.reduce((sum, part) => sum * 60 + part, 0);
}

/**
 * Anything but an http or https address becomes "", including a `blob:` address, which means
 * nothing outside the page that made it.
 */
export const keepWebUrl = (value: unknown) => {
  const address = String(value ?? "").trim();
  return /^https?:\/\//i.test(address) ? address : "";
};

/** A recording that this app's server keeps has a number of its own in place of an address. */
const keepRecording = (value: unknown) =>
  /^[\da-f]{8}(-[\da-f]{4}){3}-[\da-f]{12}$/i.test(String(value)) ? String(value) : keepWebUrl(value);

/**
 * Text is read as JSON and other values pass through untouched, so callers needn't know which form
 * they hold.
 */
function parsed(value: unknown): unknown {
  if (typeof value !== "string") return value;
  try {
    return JSON.parse(value);
  } catch {
    // Broken or empty text ends up here; callers put an empty record in its place.
    return undefined;
  }
}
/**
 * What isn't a list becomes an empty one. The cast fits lists of whatever type is expected, so the
 * entries themselves remain unchecked.
 */
const listIn = (value: unknown) => (Array.isArray(value) ? (value as never[]) : []);

/** The tokens of a sentence, as a list or inside a record, perhaps as JSON text. */
export function parseSentenceTokens(value: unknown): Raw[] {
  const found = parsed(value);
  if (Array.isArray(found)) return found as Raw[];
  const record = (found ?? {}) as Raw;
  // The first key that holds a list wins, even an empty list; a `detail` of null is passed over in
  // favour of `tokens`.
  return listIn(["detail", "tokens", "words", "items", "data"].map((key) => record[key]).find(Array.isArray));
}

/** `place`: where the record stands in its page, from 0. Servers and older copies spell some fields differently. */
export function normalizeFavoriteSentence(raw: Raw, place = 0): FavoriteSentence {
  // Case doesn't matter, so "theme_episode" is recognised. A missing or unknown kind is treated as
  // a film's line.
  const named = String(raw.contentType ?? "").toUpperCase();
  const contentType = contentTypes.find((type) => type === named) ?? "VIDEO";
  // Reads a whole table of fields at once. A field found under none of its names reaches `as` as
  // "", which makes "" of a text and 0 of a number.
  const read = <Name extends string, Value>(fields: Record<Name, readonly string[]>, as: (value: unknown) => Value) =>
    Object.fromEntries(
      Object.entries<readonly string[]>(fields).map(([name, keys]) => [name, as(pickFirstField(raw, keys))]),
    ) as Record<Name, Value>;
  const text = read(texts, String);
  const number = read(numbers, (value) => numberOrDefault(value));
  // After `read`, a 0 may be a real 0 or a gap. This looks at the record again, so that a
  // `favoriteFlag` of 0 stays 0 while an absent one becomes 1.
  const isMissing = (keys: readonly string[]) => pickFirstField(raw, keys) === "";

  const start = secondsFromTime(
    pickFirstField(raw, ["startSecond", "startSeconds", "startTime", "start_time", "start"]),
  );
  // An empty text would be read as second 0. The "?" can't be read as a time, so an unknown end
  // becomes NaN instead.
  const end = secondsFromTime(pickFirstField(raw, ["endSecond", "endSeconds", "endTime", "end_time", "end"], "?"), NaN);
  // Scores come as a bare list such as [75] or as a record with `scoreInfo` and `scoreDetail`,
  // either one perhaps as JSON text. Both forms are told apart below.
  const score = parsed(pickFirstField(raw, ["scoreInfo", "score_info"], {})) ?? {};
  const mediaUrl = keepWebUrl(pickFirstField(raw, ["mediaUrl", "videoUrl", "video_url"]));
  // Stands in as the id of a film's line whose record has no relation number.
  const film = `${text.videoId}-${text.sentenceMd5}-${number.sentenceIndex}`;
  // All four are built, though just the one for this record's kind is used. Parts that are missing
  // simply stay empty, apart from the version, which falls back to 1, and the level, which falls
  // back to "FIT".
  const ids = {
    VIDEO: isMissing(numbers.relationId) ? film : String(pickFirstField(raw, numbers.relationId)),
    READING: `reading:${text.articleUid}:${number.bodyVersion || 1}:${text.sentenceUid}`,
    THEME_EPISODE: `theme:${text.episodeUid}:${text.levelCode || "FIT"}:${text.sentenceUid}`,
    CHAPTER_SENTENCE: `chapter:${text.versionId}:${text.chapterSentenceId}`,
  };
  // The order matters: the plain fields are spread first so that the checked and defaulted ones
  // below replace them. Moved to the end, the spreads would bring back unchecked addresses and
  // zeros for gaps.
  return {
    ...text,
    ...number,
    id: ids[contentType],
    contentType,
    levelCode: text.levelCode || "FIT",
    programTitle: text.programTitle || "未命名节目",
    latestOssUrl: keepWebUrl(text.latestOssUrl),
    latestStUrl: keepRecording(text.latestStUrl),
    bodyVersion: isMissing(numbers.bodyVersion) ? 1 : number.bodyVersion,
    sentenceIndex: isMissing(numbers.sentenceIndex) ? place + 1 : number.sentenceIndex,
    favoriteFlag: isMissing(numbers.favoriteFlag) ? 1 : number.favoriteFlag,
    start,
    end,
    scoreInfo: listIn(Array.isArray(score) ? score : (score as Raw).scoreInfo),
    scoreDetail: listIn((score as Raw).scoreDetail),
    detailJson: pickFirstField(raw, ["detailJson", "detail_json"]),
    words: splitLookupTokens(text.en),
    audioDescriptor: {
      sentenceAudioUrl: keepWebUrl(pickFirstField(raw, ["sentenceAudioUrl", "originalAudioUrl"])),
      programAudioUrl: keepWebUrl(
        pickFirstField(raw, ["backgroundAudioUrl", "programAudioUrl", "audioUrl", "audio_url"]),
      ),
      mediaUrl,
      mediaType: String(pickFirstField(raw, ["mediaType"], mediaUrl ? "video" : "audio")),
      start,
      end,
    },
  };
}

/** Tells sentences apart: stories and chapters have no film that could do it. */
export function buildFavoriteIdentity(favorite: FavoriteSentence) {
  // For a film's line the relation's number is left out on purpose of the key: two records for the
  // same film, hash and index count as one sentence.
  const { contentType, articleUid, bodyVersion, sentenceUid, videoId, sentenceMd5, sentenceIndex } = favorite;
  // The version is part of the key, so the same sentence in two versions of an article counts as
  // two.
  if (contentType === "READING") return ["READING", articleUid, bodyVersion, sentenceUid].join("::");
  return contentType === "VIDEO" ? [videoId, sentenceMd5, sentenceIndex].join("::") : favorite.id;
}

/**
 * `id` is 1 for the chip that is asked for and 0 for the others. `text` may carry punctuation,
 * `lemma` is what the answer is taken from.
 */
export type FavoriteChip = { text: string; lemma: string; pos: string; id: 0 | 1 };
/**
 * `id` is left out of the base because a question uses the identity there, not the id of the
 * record. The nested `sentence` repeats the contents of the outer fields of the same names.
 */
export type FavoriteQuestion = Omit<FavoriteSentence, "id"> & {
  source: "youtube-favorite";
  id: string;
  favoriteIdentity: string;
  enContent: string;
  cnContent: string;
  meaning: string;
  detail: FavoriteChip[];
  word: string;
  sentence: { enContent: string; cnContent: string; detail: FavoriteChip[]; word: string };
};

/** A question for the sentence exercises; nothing when there is no English word in it. */
export function favoriteToQuestion(favorite: FavoriteSentence): FavoriteQuestion | undefined {
  const enContent = plainText(favorite.en);
  // Stored tokens come first since they may know lemma and part of speech. Only when there are
  // none is the printed text split up.
  const known = parseSentenceTokens(favorite.detailJson);
  const tokens: Raw[] = known.length ? known : printedWords(enContent).map(({ text, word }) => ({ text, word }));
  const detail: FavoriteChip[] = [];
  for (const token of tokens) {
    const text = String(token.text ?? token.word ?? token.name ?? "").trim();
    const before = detail.at(-1);
    // A lone punctuation mark joins the chip before it: "Hi" and "!" become "Hi!", with the lemma
    // still "Hi". At the very start there is nothing to join, so it becomes a chip itself. Tokens
    // without text are dropped.
    if (before && /^[.,!?;:]$/.test(text)) before.text += text;
    else if (text)
      detail.push({ text, lemma: String(token.lemma ?? token.word ?? text), pos: String(token.pos ?? ""), id: 0 });
  }
  // Numbers and bare punctuation can't be asked for, so "2 ducks" asks for "ducks".
  const first = detail.find(({ text }) => /[a-z]/i.test(text));
  if (!enContent || !first) return undefined;
  // Changes the chip inside `detail`, the same list that the question and its nested `sentence`
  // both hold, so the mark shows in both.
  first.id = 1;
  const identity = buildFavoriteIdentity(favorite);
  const sentence = { enContent, cnContent: favorite.zh, detail, word: first.lemma };
  // The identity has to come after the spread, or the id of the record would win.
  return {
    ...favorite,
    ...sentence,
    source: "youtube-favorite",
    id: identity,
    favoriteIdentity: identity,
    meaning: favorite.zh,
    sentence,
  };
}

type FavoriteOptions = { videoId?: string; includeChapter?: boolean; contentType?: ListKind };
export async function fetchFavoriteSentences(
  pageNum = 1,
  pageSize = 20,
  { videoId = "", includeChapter, contentType = "ALL" }: FavoriteOptions = {},
) {
  // A film's id narrows the list by itself; the options for other media are sent only without one.
  // Chapters need an explicit true.
  const page = await listFavoriteSentences({
    pageNum,
    pageSize,
    ...(videoId.trim()
      ? { videoId: videoId.trim() }
      : { includeReading: true, includeChapter: includeChapter === true, contentType }),
  });
  // `map` hands over the position as `place`, which starts from 0 on each page.
  return { ...page, list: page.list.map(normalizeFavoriteSentence) };
}
export type FavoriteSentencePage = Awaited<ReturnType<typeof fetchFavoriteSentences>>;

/** Every kept sentence once, as a question. `skipped` can't be practised. */
export async function fetchAllFavoriteSentences(
  fetchPage: (pageNum: number, pageSize: number) => Promise<Pick<FavoriteSentencePage, "list" | "pages">>,
  pageSize = 50,
) {
  // Lives across all pages, because the same sentence may turn up again on a later one.
  const seen = new Set<string>();
  const questions: FavoriteQuestion[] = [];
  let skipped = 0;
  // Starts with one page assumed, so the first is always asked for; its reply then says how many
  // there are. Pages are loaded one after another, and if one fails the whole call fails without a
  // partial result.
  for (let [page, pages] = [1, 1]; page <= pages; page++) {
    const reply = await fetchPage(page, pageSize);
    // A count that can't be read becomes 0 and ends the loop after this page.
    pages = numberOrDefault(reply.pages);
    for (const favorite of reply.list) {
      const identity = buildFavoriteIdentity(favorite);
      if (!identity || seen.has(identity)) continue;
      // Noted before the question is tried, so a sentence that can't be practised is counted as
      // skipped once, however often it comes.
      seen.add(identity);
      const question = favoriteToQuestion(favorite);
      if (question) questions.push(question);
      else skipped++;
    }
  }
  return { questions, skipped };
}

/** What a reading aloud was worth, as the exercise tells it. */
export type FavoriteEvaluation = Partial<Omit<SentenceEvalScore, "url">> & {
  /**
   * When absent, the first figure of `scoreInfo` takes its place.
   */
  score?: number;
  /**
   * May be an address that works on this phone alone; such a one isn't saved.
   */
  url?: string;
  /** How long the recording is. */
  seconds?: number;
};

/** What the server keeps of it. The score and the recording come from the same attempt. */
export function buildFavoritePracticeSave({
  score,
  scoreInfo,
  scoreDetail,
  seconds,
  url,
  audioUrl,
}: FavoriteEvaluation) {
  const ossUrl = keepWebUrl(url);
  const stUrl = keepRecording(audioUrl);
  const figures = { scoreInfo: listIn(scoreInfo) as number[], scoreDetail: listIn(scoreDetail) };
  // A score of 0 counts as a score. With neither score nor figures the result is 0.
  const overall = Math.round(numberOrDefault(score ?? figures.scoreInfo[0]));
  // `scoreInfo` travels as JSON text in the record form that `normalizeFavoriteSentence` reads
  // back. Spreading an empty address adds no key, so a missing recording is left out instead of
  // being sent as "".
  return {
    actionType: "practice",
    favoriteFlag: 1,
    score: Math.max(0, Math.min(100, overall)),
    scoreInfo: JSON.stringify({ ...figures, seconds, audioUrl: stUrl || ossUrl }),
    ...(ossUrl && { ossUrl }),
    ...(stUrl && { stUrl }),
  } as const;
}

/** The film's line that a change means. */
export const filmLineOf = ({
  channelId,
  videoId,
  sentenceMd5,
  sentenceIndex,
  en,
  zh,
}: FavoriteSentence | FavoriteQuestion): Exclude<
  Body<"/kq/seed/youtube/sentence/relation/update">,
  { actionType: "progress" }
> => ({
  channelId,
  videoId,
  sentenceMd5,
  sentenceIndex,
  sentence: en,
  sentenceCn: zh,
});

/**
 * A practice also carries a `favoriteFlag` of 1, so storing a reading keeps the sentence as well.
 */
type Change = { favoriteFlag: 0 | 1 } | ReturnType<typeof buildFavoritePracticeSave>;
type Kept = FavoriteSentence | FavoriteQuestion;

/** Who keeps the sentences of each kind. */
const keepers: { [Kind in FavoriteSentence["contentType"]]?: (sentence: Kept, change: Change) => Promise<unknown> } = {
  VIDEO: (sentence, change) => changeProgramLine({ ...filmLineOf(sentence), ...change }),
  READING: ({ articleUid, bodyVersion, sentenceUid }, change) =>
    changeArticleSentence({ articleUid, bodyVersion, sentenceUid, ...change }),
  // The cast holds for known levels only: `levelCode` is whatever text the record had, or "FIT".
  THEME_EPISODE: ({ episodeUid, levelCode, sentenceUid }, change) =>
    changeEpisodeSentence({ episodeUid, levelCode: levelCode as ThemeLevel, sentenceUid, ...change }),
  // Only the flag is passed on here, not the scores or recordings of a practice.
  CHAPTER_SENTENCE: ({ chapterSentenceId }, { favoriteFlag }) =>
    updateChapterFavorite({ targetType: "SENTENCE", sentenceId: chapterSentenceId, favoriteFlag }),
};

/** Keeps a sentence or lets it go, or stores how it was read aloud, wherever it comes from. */
export async function changeKeptSentence(sentence: Kept, change: Change) {
  // The table's type allows a kind without a keeper, and such a sentence is refused with a message
  // for the learner.
  const keep = keepers[sentence.contentType];
  if (!keep) throw new ApiError(-1, "请返回原文继续学习");
  await keep(sentence, change);
}

/** False when this sentence has no place to keep a reading. */
export async function saveFavoriteReading(question: FavoriteQuestion, evaluation: FavoriteEvaluation) {
  // A film's line is found by film and hash, the rest by `sentenceUid`. Missing texts were
  // normalized to "", so a plain truth test is enough.
  const isKnown = question.contentType === "VIDEO" ? question.videoId && question.sentenceMd5 : question.sentenceUid;
  if (!isKnown || !keepers[question.contentType]) return false;
  // A failing call rejects and doesn't turn into false, so callers have to handle both.
  await changeKeptSentence(question, buildFavoritePracticeSave(evaluation));
  return true;
}
