import type { WordFamiliarity } from "@velmo/protocol";
import { fullGrown, growthOf } from "../../study/growth";
import { getWordMeaning } from "./question";
import type { PracticeAttempt } from "./exercises/exercise";

/** The report of one run. It stays on the phone, as it is. */
export type WordTestSession = {
  id: string;
  title: string;
  /** The practice page and its query: together they open the same run again. */
  route: string;
  options: Record<string, string>;
  startedAt: number;
  endedAt: number | null;
  /** When she put it away, until she comes back. */
  leftAt?: number;
  completed: boolean;
  /** The words of another report, once more. */
  isRetry?: boolean;
  owner: string;
  words: ReportWord[];
};
export type ReportWord = {
  key: string;
  wordId?: number | string;
  word: string;
  meaning: string;
  collect?: number;
  studyType?: number;
  wordNo?: number;
  /** How far its plant had come before this run; picture cards have none. */
  growth?: number;
  stages: ReportStage[];
};
export type ReportStage = {
  name: string;
  /** Help came before the first answer. */
  hinted: boolean;
  /** What counts; later answers don't change it. */
  first: (StageAnswer & { hinted: boolean }) | null;
  latest?: StageAnswer;
  latestCorrect: boolean;
  attempts: number;
};
export type StageAnswer = { correct: boolean; answer: string; expected: string; wrongIndices: number[] };

/** Whatever a page knows of a word: an entry of its list, a question, a picture card. */
export type PracticedWord = {
  wordId?: number | string;
  id?: number | string;
  word?: string;
  name?: string;
  collect?: number;
  studyType?: number;
  known?: number;
};

export function startReport(
  run: Pick<WordTestSession, "title" | "route" | "options" | "owner">,
  startedAt = Date.now(),
): WordTestSession {
  const { reportRetry, reportAll: _, ...options } = run.options;
  const random = Math.random().toString(36).slice(2, 10);
  return {
    ...run,
    options,
    id: `wt-${startedAt}-${random}`,
    startedAt,
    endedAt: null,
    completed: false,
    ...(reportRetry && { isRetry: true }),
    words: [],
  };
}

/** The first end counts. */
export function endWordTestReport(session: WordTestSession, completed: boolean, time = session.leftAt ?? Date.now()) {
  if (session.endedAt === null) Object.assign(session, { endedAt: time, completed });
  return session;
}
/** While she is away the clock stands still. */
export function comeBack(session: WordTestSession, now = Date.now()) {
  if (session.leftAt && session.endedAt === null) session.startedAt += Math.max(0, now - session.leftAt);
  delete session.leftAt;
}

export const getReportWordKey = (word: PracticedWord) => String(word.wordId ?? word.id ?? word.name ?? word.word ?? "");

/** The number that the server knows the word by; "" for words that it doesn't. */
export function getReportWordId(word: ReportWord) {
  const id = String(word.wordId ?? word.key);
  return /^[1-9]\d*$/.test(id) ? id : "";
}

/** As the favourite and familiarity buttons need it. */
export const markedWord = (word: ReportWord) => ({
  id: Number(getReportWordId(word)),
  word: word.word,
  collect: word.collect ?? 0,
  studyType: (word.studyType ?? 0) as WordFamiliarity,
});

export type ReportWordStatus = "wrong" | "unanswered" | "hinted" | "correct";
export function getReportWordStatus({ stages }: ReportWord): ReportWordStatus {
  if (stages.some((stage) => stage.first && !stage.first.correct)) return "wrong";
  if (!stages.length || stages.some((stage) => !stage.first)) return "unanswered";
  return stages.some((stage) => stage.first!.hinted) ? "hinted" : "correct";
}

/** Each word counts once. What wasn't finished is no part of the accuracy. */
export function reportFigures({ words, startedAt, endedAt }: WordTestSession) {
  const count = { correct: 0, wrong: 0, hinted: 0, unanswered: 0 };
  for (const word of words) count[getReportWordStatus(word)]++;
  const finished = words.length - count.unanswered;
  return {
    ...count,
    accuracy: finished ? Math.round((100 * count.correct) / finished) : 0,
    seconds: Math.max(1, Math.round(((endedAt ?? Date.now()) - startedAt) / 1000)),
  };
}

/** The plants, as they were, of the words that she knew at once. */
export const grownInRun = ({ words }: WordTestSession) =>
  words.flatMap((word) =>
    word.growth !== undefined && word.growth < fullGrown && getReportWordStatus(word) === "correct"
      ? [word.growth]
      : [],
  );

/** A wrong word that was put right in every stage. */
export const isCorrected = (word: ReportWord) =>
  getReportWordStatus(word) === "wrong" && word.stages.every((stage) => stage.first && stage.latestCorrect);

export function getRetryWordKeys(session: WordTestSession, all = false) {
  return session.words.filter((word) => all || getReportWordStatus(word) === "wrong").map((word) => word.key);
}

export function ensureReportWord(
  session: WordTestSession,
  word: PracticedWord,
  stageNames: readonly string[],
): ReportWord | undefined {
  const key = getReportWordKey(word);
  if (!key) return;
  let entry = session.words.find((known) => known.key === key);
  if (!entry) session.words.push((entry = { key, word: "", meaning: "", stages: [] }));
  const { studyType = 0, known } = word;
  if (known !== undefined) entry.growth ??= growthOf({ studyType, known });
  const wordId = word.wordId ?? word.id;
  Object.assign(entry, {
    ...(wordId !== undefined && { wordId }),
    ...(word.collect !== undefined && { collect: word.collect }),
    ...(word.studyType !== undefined && { studyType: word.studyType }),
    word: word.word || word.name || entry.word,
    meaning: getWordMeaning(word) || entry.meaning,
  });
  for (const name of stageNames) {
    if (name && !entry.stages.some((stage) => stage.name === name)) {
      entry.stages.push({ name, hinted: false, first: null, latestCorrect: false, attempts: 0 });
    }
  }
  return entry;
}

/** Another plan of stages in the middle of a run: what left it unanswered isn't missing in the report, and a finished word stays finished. */
export function changeReportStages(session: WordTestSession, stageNames: readonly string[]) {
  for (const word of session.words) {
    if (word.stages.length && word.stages.every((stage) => stage.first)) continue;
    word.stages = word.stages.filter((stage) => stage.first || stageNames.includes(stage.name));
    ensureReportWord(session, word, stageNames);
  }
}

/** An answer, or without one a hint. The same answer sent twice is one attempt. */
export function recordStageAnswer(
  session: WordTestSession,
  word: PracticedWord,
  stageName: string,
  attempt?: PracticeAttempt,
  hinted = false,
) {
  if (!stageName || session.endedAt !== null) return;
  const stage = ensureReportWord(session, word, [stageName])?.stages.find((known) => known.name === stageName);
  if (!stage) return;
  if (hinted && !stage.first) stage.hinted = true;
  if (!attempt) return;
  const answer = {
    correct: attempt.correct,
    answer: attempt.answer,
    expected: attempt.expected,
    wrongIndices: [...(attempt.wrongIndices ?? [])],
  };
  if (JSON.stringify(answer) === JSON.stringify(stage.latest)) return;
  stage.first ??= { ...answer, hinted: stage.hinted };
  stage.latest = answer;
  stage.latestCorrect = answer.correct;
  stage.attempts++;
}

/** As many words as a phone's store has room for, beside all else that lies there. */
const mostWords = 1000;
const isReached = ({ stages }: ReportWord) => stages.some(({ first, hinted }) => first || hinted);
/** Newest first, each run once; the eleventh goes, and with long runs an earlier one. */
export function withReport(reports: readonly WordTestSession[], session: WordTestSession) {
  // Each answer stores the run anew: of a long one only the words that she has come to.
  const isLongRun = session.endedAt === null && session.words.length > mostWords;
  const kept = isLongRun ? { ...session, words: session.words.filter(isReached) } : session;
  const copy = JSON.parse(JSON.stringify(kept)) as WordTestSession;
  let words = 0;
  return [copy, ...reports.filter((known) => known.id !== session.id)]
    .slice(0, 10)
    .filter((report, at) => (words += report.words.length) <= mostWords || !at);
}
