/*
 * Gives programmes and articles one shape, so that a page can have lines spoken without knowing
 * which it has. The id decides: an article is fetched and its sentences are dressed as programme
 * lines, anything else goes to useProgramme. Scores go back by the matching call through
 * storeReading.
 */
import type { ProgramLine, ReadingLine } from "@velmo/protocol";
import { computed, type Ref } from "vue";
import { changeArticleSentence, getArticle } from "../../core/calls/reading";
import { useLoad, type Load } from "../../core/useLoad";
import type { LinePractice, SpokenLine } from "./useLineReading";
import { useProgramme } from "./useProgramme";

type Line = SpokenLine & Pick<ReadingLine, "chinese" | "tokens" | "favoriteFlag"> & Pick<ProgramLine, "sentenceMd5">;
type SpokenText = {
  text: Load & { load: () => Promise<void> };
  lines: Readonly<Ref<Line[]>>;
  storeReading: (line: Line, practice: LinePractice) => Promise<unknown>;
};

/** What is said line by line: a programme, or an article by "reading:", its name and its edition. */
export function useSpokenText(id = ""): SpokenText {
  // "reading:abc:3" gives article abc in edition 3, "reading:abc" edition 1; an id that doesn't
  // match, the empty one included, is a programme's.
  const [, articleUid, bodyVersion = 1] = /^reading:([^:]+)(?::(\d+))?/.exec(id) ?? [];
  if (articleUid) return articleLines({ articleUid, bodyVersion: Number(bodyVersion) });
  const { programme, lines, changeLine } = useProgramme(id);
  return { text: programme, lines, storeReading: changeLine };
}

function articleLines(article: { articleUid: string; bodyVersion: number }): SpokenText {
  const text = useLoad(async () => {
    const { paragraphs } = await getArticle(article);
    // Spread before the sentence, so counts it brings itself win over these zeros.
    const unread = { practiceCount: 0, latestScore: 0, bestScore: 0 };
    return paragraphs
      .flatMap(({ sentences }) => sentences)
      .map((line, at) => ({ ...unread, ...line, sentenceIndex: at + 1, sentenceMd5: line.sentenceUid }));
  });
  return {
    text,
    lines: computed(() => text.reply.value ?? []),
    // The article's sentenceUid travels as sentenceMd5 and is turned back here.
    storeReading: ({ sentenceMd5: sentenceUid }, practice) =>
      changeArticleSentence({ ...article, sentenceUid, ...practice }),
  };
}
