/*
 * Loads an episode on mount and recasts the reply as the `ReaderText` that the reader works with,
 * including the callbacks that save favourites, scores and progress. `text` is undefined until a
 * reply is there and is rebuilt when the reply changes. Progress saved while reading carries
 * `completedFlag` 0; `finish` is what sends 1, with 100 percent.
 */
import type { ThemeLevel } from "@velmo/protocol";
import { computed, markRaw, onMounted } from "vue";
import { changeEpisodeSentence, getEpisode, saveEpisodeProgress } from "../../core/calls/stories";
import { links, type ThemeReaderQuery } from "../../core/links";
import { useLoad } from "../../core/useLoad";
import type { ReaderText } from "../reading";

export const levels: { code: ThemeLevel; label: string; feels: string }[] = [
  { code: "EASY", label: "100L–200L", feels: "轻松" },
  { code: "FIT", label: "200L–500L", feels: "适合" },
  { code: "CHALLENGE", label: "501L–700L", feels: "挑战" },
];

/** What a sentence is called at every level: the end of its id. */
export const anchorOf = (sentenceUid: string) => /a\d+$/.exec(sentenceUid)?.[0] ?? "";

/** An episode at one level, as the reader shows it. */
export function useEpisode({ episodeUid = "", levelCode, sentenceUid = "", sentenceAnchor = "" }: ThemeReaderQuery) {
  // Letter case doesn't matter, "easy" finds EASY; a missing or unknown level falls back to FIT.
  const level = levels.find(({ code }) => code === levelCode?.toUpperCase())?.code ?? "FIT";
  const load = useLoad(async () => {
    const reply = await getEpisode({ episodeUid, levelCode: level });
    // `markRaw` keeps Vue from wrapping the many tokens in proxies, and has to be set before the
    // reply is handed on. A line without tokens just marks a throwaway list.
    for (const line of reply.paragraphs.flatMap(({ sentences }) => sentences)) markRaw(line.tokens ?? []);
    return reply;
  });
  /** What the server refuses, such as the sealed ending, stands on the page itself. */
  onMounted(() =>
    load.load().catch((error: unknown) => {
      // Anything that isn't a refusal is thrown on, so it doesn't vanish here.
      if (!load.refusal.value) throw error;
    }),
  );
  const episode = load.reply;

  const text = computed((): ReaderText | undefined => {
    const reply = episode.value;
    if (!reply) return undefined;
    const { article, theme, paragraphs } = reply;
    // Takes the level that the reply names, so the address and the saves made from this text fit
    // the sentences shown.
    const place = { episodeUid, levelCode: reply.levelCode };
    const lines = paragraphs.flatMap(({ sentences }) => sentences);
    // An id ending in "-a12" has the anchor "a12", which finds the same sentence when the link
    // came from another level.
    const anchor = sentenceAnchor || anchorOf(sentenceUid);
    // The exact id goes first, the anchor second. An empty anchor is skipped and `wanted` stays
    // undefined.
    const wanted =
      lines.find((line) => line.sentenceUid === sentenceUid) ??
      lines.find((line) => anchor && line.sentenceUid.endsWith(`-${anchor}`));
    // A sentence named by the link wins over the place where she last stopped; `isAsked` is true
    // only if it was found in this text.
    return {
      key: `theme:${episodeUid}:${reply.levelCode}`,
      title: theme.titleZh,
      cover: article.cover,
      address: links.themeReader({ ...place, caseUid: theme.caseUid }),
      paragraphs: paragraphs.map(({ paragraphUid, imageUrl, imageText, sentences }) => ({
        id: paragraphUid,
        imageUrl,
        imageText,
        lines: sentences,
      })),
      openAt: wanted?.sentenceUid ?? reply.progress.lastSentenceUid,
      isAsked: !!wanted,
      marksPlace: true,
      analytics: {
        feature: "THEME_STORY",
        contentId: episodeUid,
        contentVersion: `${reply.levelCode}:${article.bodyVersion}`,
      },
      // Favourite and score go through the same call, each for the one sentence at this level.
      favour: (line, favoriteFlag) => changeEpisodeSentence({ ...place, sentenceUid: line.sentenceUid, favoriteFlag }),
      saveScore: (line, practice) => changeEpisodeSentence({ ...place, sentenceUid: line.sentenceUid, ...practice }),
      // The end of the text isn't the end of the episode: that is what "完成本集" says.
      saveProgress: ({ sentenceUid: at, percent, seconds, analyticsTaskId }) =>
        saveEpisodeProgress({
          ...place,
          sentenceUid: at,
          progressPercent: percent,
          activeSeconds: seconds,
          analyticsTaskId,
          completedFlag: 0,
        }),
    };
  });
  /** She is through with it, tasks and all. */
  const finish: ReaderText["saveProgress"] = ({ sentenceUid: at, seconds, analyticsTaskId }) =>
    saveEpisodeProgress({
      episodeUid,
      levelCode: level,
      sentenceUid: at,
      analyticsTaskId,
      progressPercent: 100,
      activeSeconds: seconds,
      completedFlag: 1,
    });

  return { load, episode, text, finish };
}
