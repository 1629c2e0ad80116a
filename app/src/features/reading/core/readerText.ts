import type { ReadingLine, TextSpan } from "@velmo/protocol";
import type { LinePrint } from "../../../study/lineWords";
import type { ReadAloudText } from "../../../study/readAloud";

/** A line with the marks of this learner, which change in place. */
export type ReaderLine = ReadingLine & {
  /** Where its letters are set in another way than the rest. */
  prints?: readonly LinePrint[];
};
export type ReaderParagraph = {
  id: string;
  imageUrl?: string;
  /** What it shows. */ imageText?: string;
  lines: ReaderLine[];
};

/** A practice that is to be stored with its line. */
export type SavedPractice = {
  actionType: "practice";
  score: number;
  scoreInfo: string;
  ossUrl?: string;
  stUrl?: string;
};

/** Where she stands, and how long she was at it since it was told last. */
export type ReadingProgress = {
  sentenceUid: string;
  /** How far down the text she is. */
  percent: number;
  seconds: number;
  completed: boolean;
  analyticsTaskId?: string;
};

/**
 * Everything that a reader needs of a text, be it an article, a chapter or an episode: its lines, and the calls that
 * keep what the learner does with them.
 */
export type ReaderText = Pick<ReadAloudText, "title" | "cover" | "address" | "more" | "recorded"> & {
  /** Names the text and its edition. */
  key: string;
  paragraphs: ReaderParagraph[];
  /** The line to open at. Reading aloud that is going on comes first, unless `isAsked`. */
  openAt?: string;
  isAsked?: boolean;
  /** Where she left it last, the line is marked. */
  marksPlace?: boolean;
  analytics: NonNullable<ReadAloudText["analytics"]> & { contentVersion: string };
  /** What she is told when nothing can be heard. */
  voiceFailure?: () => string;
  /** Keeps a line or lets it go; answers what is stored. */
  favour: (line: ReaderLine, favoriteFlag: 0 | 1) => Promise<{ favoriteFlag: number }>;
  /** What she is told when it couldn't be kept; the server's own words without it. */
  favourFailure?: string;
  /** Left out where a line can't be read aloud for a score. */
  saveScore?: (line: ReaderLine, practice: SavedPractice) => Promise<unknown>;
  saveProgress: (progress: ReadingProgress) => Promise<{ analyticsTaskCompleted?: boolean } | null | undefined>;
};

const isWithin = (at: number, { start, end }: TextSpan) => at >= start && at < end;

/** What the text itself says of the word at this place: a name, a key word. */
export const explainedAt = ({ names, keyWords }: ReaderLine, start: number, end: number) =>
  [...names, ...keyWords].find(({ spans }) => spans.some((span) => isWithin(span.start, { ...span, start, end })));
