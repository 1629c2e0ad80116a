import type { ChapterParagraph, ChapterPassage, ParagraphPresentation } from "@velmo/protocol";
import { computed, markRaw, onMounted, reactive } from "vue";
import {
  getChapterArticle,
  getChapterPassage,
  resolveChapterLocation,
  updateChapterFavorite,
} from "../../../core/calls/chapters";
import { ApiError } from "../../../core/ApiError";
import { links, type ChapterQuery } from "../../../core/links";
import { useLoad } from "../../../core/useLoad";
import { showToast } from "../../../platform/dialogs";
import { whenReachable } from "../../../platform/network";
import { readAloudController, readAloudState } from "../../../study/readAloud";
import type { ReaderLine, ReaderParagraph, ReaderText, ReadingProgress } from "../core/readerText";
import { createChunks } from "./chunks";
import { chapterProgressSent } from "./progress";
import { useRecording } from "./useRecording";

export type ChapterLine = ReaderLine & { startChar: number; endChar: number };
/** A paragraph of a chapter, a heading or a picture, with its page. */
export type ChapterBlock = ReaderParagraph &
  Pick<ChapterParagraph, "kind" | "page" | "text"> & {
    lines: ChapterLine[];
    presentation?: ParagraphPresentation;
    isOpening?: boolean;
  };
type Piece = ChapterPassage & { blocks: ChapterBlock[] };

/** What the server sends, as a reader draws it. */
function drawable(piece: ChapterPassage): Piece {
  const blocks = piece.paragraphs.map(({ paragraphId, presentation, ...paragraph }): ChapterBlock => ({
    ...paragraph,
    id: paragraphId,
    presentation: presentation && markRaw(presentation),
    lines: piece.sentences
      .filter((sentence) => sentence.paragraphId === paragraphId)
      .map(({ sentenceId, text, translation, tokens, names, quoted, startChar, endChar, italics, favoriteFlag }) =>
        reactive({
          sentenceUid: sentenceId,
          english: text,
          chinese: translation,
          tokens: markRaw(tokens),
          quoted,
          names: markRaw(names),
          fixedPhrases: markRaw([]),
          keyWords: markRaw([]),
          scoreInfo: "",
          startChar,
          endChar,
          favoriteFlag,
          prints: italics && markRaw(italics.map((stretch) => ({ ...stretch, style: { fontStyle: "italic" } }))),
        }),
      ),
  }));
  if (piece.book.passageId === piece.chunks[0]?.passageId) {
    const opening = blocks.find(({ lines }) => lines.length);
    if (opening) opening.isOpening = true;
  }
  return { ...piece, blocks };
}

/** A chapter of a graded book, from the piece on where she reads. */
export function useChapter(query: ChapterQuery, saveProgress: (progress: ReadingProgress) => void) {
  let location = { ...query };
  let isResolved = false;
  const chunks = createChunks(async (passageId) => {
    const { articleId, versionId } = chapter.value!.book;
    const piece = drawable(await getChapterArticle({ articleId, versionId, passageId }));
    setTimeout(handOn);
    return piece;
  });

  const load = useLoad(async () => {
    await chapterProgressSent();
    if (!isResolved) {
      const { libraryLevelCode: _level, seriesId: _series, ...asked } = location;
      const reply = await resolveChapterLocation(asked).catch((error: unknown) => {
        // Without a network nobody has asked for just this sentence before, but the phone may hold its chapter.
        if (!(error instanceof ApiError && error.code < 600 && asked.passageId)) throw error;
        return { location: asked, contentUpdated: false };
      });
      if (reply.contentUpdated) showToast("内容已更新，已调整阅读位置");
      [location, isResolved] = [reply.location, true];
    }
    const { articleId, versionId, passageId } = location;
    const piece = drawable(
      articleId
        ? await getChapterArticle({ articleId, versionId, passageId })
        : await getChapterPassage({ ...location, passageId: passageId! }),
    );
    chunks.start(piece);
    return true;
  });
  onMounted(load.load);

  const chapter = computed(() => chunks.loaded.value[0]);
  const blocks = computed(() => chunks.loaded.value.flatMap((piece) => piece.blocks));
  const lines = computed(() => blocks.value.flatMap((block) => block.lines));
  const key = computed(() => chapter.value && `${chapter.value.book.articleId}:${chapter.value.book.versionId}`);
  /** The voice reads on over the seams. */
  const handOn = () => key.value && readAloudController.grow(key.value, lines.value);

  const recordings = useRecording(chunks.loaded);
  /** The voice goes on at once with what has come. A piece that failed is fetched again when she `insists`. */
  async function more(insists = false) {
    const hasCome = await chunks.load("next", insists);
    handOn();
    return hasCome;
  }

  const text = computed((): ReaderText | undefined => {
    if (!chapter.value) return undefined;
    const { book, article, progress } = chapter.value;
    const { bookId, versionId, articleId } = book;
    return {
      key: key.value!,
      title: article.articleTitle,
      cover: book.coverUrl,
      address: links.chapterReader({ bookId, versionId, articleId }),
      paragraphs: blocks.value,
      openAt: location.sentenceId ?? progress.lastSentenceId,
      isAsked: !!location.sentenceId,
      analytics: { feature: "GRADED_READING", contentId: articleId, contentVersion: versionId },
      // Through a tunnel the voice waits for what comes next.
      async more() {
        // From its last page on, the chapter begins before what has come.
        while (!chunks.hasNext.value && chunks.hasPrevious.value) if (!(await chunks.load("previous", true))) break;
        if ((await more(true)) || !chunks.hasNext.value) return;
        await whenReachable(() => readAloudState.value.status === "loading");
        await more(true);
      },
      recorded: recordings.recorded,
      voiceFailure: () => (readAloudState.value.track ? "原声暂时无法播放" : "朗读暂时不可用"),
      favour: ({ sentenceUid }, favoriteFlag) =>
        updateChapterFavorite({ targetType: "SENTENCE", sentenceId: sentenceUid, favoriteFlag }),
      favourFailure: "句子收藏失败，请重试",
      saveProgress: async (progressed) => void saveProgress(progressed),
    };
  });
  /** A page far away is fetched by itself, and the others around it. */
  async function jumpTo(page: number) {
    const { articleId, versionId } = chapter.value!.book;
    const piece = chapter.value!.chunks.find(({ pages: [first, last] }) => page >= first && page <= last)!;
    chunks.start(drawable(await getChapterArticle({ articleId, versionId, passageId: piece.passageId })));
    handOn();
  }
  const pageOf = (sentenceUid: string) =>
    blocks.value.find((block) => block.lines.some((line) => line.sentenceUid === sentenceUid))?.page;
  return { load, chunks, chapter, blocks, lines, text, recordings, pageOf, jumpTo, more };
}
export type Chapter = ReturnType<typeof useChapter>;
