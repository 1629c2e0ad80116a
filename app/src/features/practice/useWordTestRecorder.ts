import { watch } from "vue";
import { links } from "../../core/links";
import { accountNumber } from "../../core/session";
import { showToast } from "../../platform/dialogs";
import { onHide, onShow, onUnload, usePage } from "../../platform/pages/hooks";
import { navigateBack, redirectTo } from "../../platform/pages/stack";
import type { PracticeAttempt } from "./exercises/exercise";
import {
  changeReportStages,
  comeBack,
  endWordTestReport,
  ensureReportWord,
  getReportWordKey,
  getRetryWordKeys,
  recordStageAnswer,
  startReport,
  type PracticedWord,
  type WordTestSession,
} from "./report";
import { findWordTestReport, saveWordTestReport } from "./reports";

type Run = {
  title: string;
  /** The word on the screen, and the stage that its answers belong to ("" for one that isn't reported). */
  word: () => PracticedWord | undefined;
  stage: () => string;
  /** The stages that every word gets; without any there is no report. */
  stages: () => readonly string[];
  ended: () => boolean;
};

/** Writes down each answer of a run, and opens the report when the run has ended. */
export function useWordTestRecorder({ title, word, stage, stages, ended }: Run) {
  const { path } = usePage();
  let session: WordTestSession | undefined;
  let retryKeys: string[] | undefined;
  let opening = false;

  /** The query to practise by: a retry takes its words from the report. Nothing when that report is gone. */
  function configure(query: Record<string, string>) {
    let options = { ...query };
    if (query.reportRetry) {
      const report = findWordTestReport(query.reportRetry);
      retryKeys = report?.route === path ? getRetryWordKeys(report, query.reportAll === "1") : [];
      if (!retryKeys.length) {
        showToast("原报告已失效，请返回重新选择单词");
        navigateBack();
        return;
      }
      delete options.wordsKey;
      options = {
        ...options,
        index: "0",
        cardId: "0",
        ...(!path.endsWith("WordsPracticeCard") && { wordIds: retryKeys.join("|"), review: "0" }),
      };
    }
    session = startReport({ title, route: path, options, owner: accountNumber() });
    return options;
  }

  /** Goes on with the report of a run that a reload broke off. False when it is needed, but gone or finished. */
  function resume(reportId?: string) {
    const report = reportId ? findWordTestReport(reportId) : undefined;
    if (report?.endedAt === null) comeBack((session = report));
    return session !== undefined || !stages().length;
  }

  /** The words of the run, each with its place in the report. */
  function prepare<W extends PracticedWord>(words: readonly W[]): W[] {
    const kept = words.filter((one) => !retryKeys || retryKeys.includes(getReportWordKey(one)));
    if (session && stages().length) for (const one of kept) ensureReportWord(session, one, stages());
    return kept;
  }

  function record(attempt?: PracticeAttempt, hinted = false) {
    const practised = word();
    if (!session || !practised || !stages().length) return;
    recordStageAnswer(session, practised, stage(), attempt, hinted);
    saveWordTestReport(session);
  }

  /** False when there is nothing to report. */
  async function open() {
    if (!session?.words.length || !stages().length || session.owner !== accountNumber()) return false;
    if (opening) return true;
    opening = true;
    if (!saveWordTestReport(endWordTestReport(session, ended()))) showToast("报告仅暂存，设备存储空间不足");
    try {
      await redirectTo(links.practiceReport({ sessionId: session.id }), "forward");
    } catch (error) {
      opening = false;
      showToast("报告打开失败，请重试");
      console.error(error);
    }
    return true;
  }

  watch(ended, (isOver) => isOver && open());
  watch(stages, (names) => session && changeReportStages(session, names));
  onShow(() => session && comeBack(session));
  onHide(() => {
    if (!session) return;
    session.leftAt = Date.now();
    if (session.words.length) saveWordTestReport(session);
  });
  onUnload(() => session?.words.length && saveWordTestReport(endWordTestReport(session, ended())));

  return {
    configure,
    resume,
    reportId: () => session?.id,
    prepare,
    open,
    attempt: (attempt: PracticeAttempt) => record(attempt),
    hint: () => record(undefined, true),
    /** She had to put it right: no plant grows by that. */
    mended() {
      const entry = session?.words.find(({ key }) => key === getReportWordKey(word() ?? {}));
      if (entry) delete entry.growth;
    },
  };
}
