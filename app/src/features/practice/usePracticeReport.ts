/*
 * Looks up the stored report of one run and turns it into reactive state: figures, a filtered list
 * of words, speech and marks. The words stay the report's own objects and are changed in place, so
 * `save` writes the whole report back once marks are kept or words collected. When a report is
 * found, the view is tracked and the marks are fetched once in the background; the report can be
 * shown before they arrive.
 */
import { computed, ref } from "vue";
import { trackEvent } from "../../core/analytics";
import { collectWords, getWordDetailsV2 } from "../../core/calls/words";
import { noteMistake } from "../../core/mistakes";
import { showToast } from "../../platform/dialogs";
import { redirectTo } from "../../platform/pages/stack";
import { useVoice } from "../../study/useVoice";
import { favouriteIs, marksOf, marksRead, type WordMarks } from "../words";
import { getWordMeaning } from "./question";
import {
  getReportWordId,
  getReportWordStatus,
  getRetryWordKeys,
  markedWord,
  reportFigures,
  type ReportWord,
  type ReportWordStatus,
} from "./report";
import { findWordTestReport, saveWordTestReport } from "./reports";

const labels = { all: "全部", wrong: "答错", correct: "答对", hinted: "提示", unanswered: "未答完" };
export type ReportFilter = "all" | ReportWordStatus;

/** The report of one run, with what the learner can do about its words. */
export function usePracticeReport(sessionId: string) {
  const report = ref(findWordTestReport(sessionId));
  const words = computed(() => report.value?.words ?? []);
  const figures = computed(() => report.value && reportFigures(report.value));
  const save = () => report.value && saveWordTestReport(report.value);

  const filter = ref<ReportFilter>("all");
  // The counts come from `figures`, so this needs a report. Hinted and unanswered drop out at
  // zero; the other filters stay even then.
  const filters = computed(() =>
    (Object.keys(labels) as ReportFilter[])
      .map((name) => ({ name, label: labels[name], count: name === "all" ? words.value.length : figures.value![name] }))
      .filter(({ name, count }) => count > 0 || !["hinted", "unanswered"].includes(name)),
  );
  const shown = computed(() =>
    words.value.filter((word) => filter.value === "all" || getReportWordStatus(word) === filter.value),
  );

  const isRefreshing = ref(false);
  /** The marks may have changed since the run; what the report says of the answers never does. */
  async function refresh() {
    // Words without an id can't be looked up, and an id that occurs twice is asked for once: "7",
    // "", "7" becomes "7".
    const ids = [...new Set(words.value.map(getReportWordId).filter(Boolean))];
    if (!ids.length) return;
    isRefreshing.value = true;
    const { list } = await getWordDetailsV2({ wordIds: ids.join("|"), review: 0 });
    marksRead(list);
    for (const word of words.value) {
      const known = list.find((one) => String(one.wordId) === getReportWordId(word));
      // An empty fetched meaning leaves the old one standing. Nothing is saved here; the new marks
      // reach storage with the next `save`.
      if (known)
        Object.assign(word, {
          collect: known.collect,
          studyType: known.studyType,
          meaning: getWordMeaning(known) || word.meaning,
        });
    }
  }

  const voice = useVoice();
  const spoken = ref("");
  // `spoken` keeps its key after the sound has ended, so the voice must be playing as well.
  const isPlaying = (word: ReportWord) => voice.playing.value && spoken.value === word.key;
  async function play(word: ReportWord) {
    if (isPlaying(word)) return voice.stop();
    spoken.value = word.key;
    await voice.sayWord(word);
  }

  function keepMarks(word: ReportWord, marks: WordMarks) {
    // Compared before the assignment below, which would make both sides equal. When both marks
    // differ, only the familiarity is announced.
    if (marks.studyType !== word.studyType) showToast("已更新熟练度");
    else if (marks.collect !== word.collect) showToast(marks.collect === 1 ? "已收藏" : "已取消收藏");
    Object.assign(word, { collect: marks.collect, studyType: marks.studyType });
    save();
  }

  const isCollecting = ref(false);
  const collectable = computed(() => shown.value.filter(getReportWordId));
  const uncollected = computed(() => collectable.value.filter((word) => marksOf(markedWord(word)).collect !== 1));
  async function collectShown() {
    isCollecting.value = true;
    try {
      const { successIds, failedIds } = await collectWords({
        wordIds: uncollected.value.map(getReportWordId).join("|"),
      });
      // The reply has numbers where the report has text ids, hence the conversion. It goes over
      // all words, not just the shown ones, because the filter may change during the wait.
      for (const word of words.value.filter((one) => successIds.includes(Number(getReportWordId(one))))) {
        await favouriteIs(markedWord(word), true);
        word.collect = 1;
      }
      save();
      showToast(
        failedIds.length
          ? `已收藏 ${successIds.length} 个，${failedIds.length} 个失败，请重试`
          : `已收藏 ${successIds.length} 个单词`,
      );
    } finally {
      isCollecting.value = false;
    }
  }

  /** The wrong words again, or all when none was wrong. */
  async function practiseAgain() {
    // The old word list is dropped because a retry takes its words from the report, found by
    // `reportRetry`. With any word to retry `reportAll` is "0", otherwise "1".
    const { id, route, options } = report.value!;
    const { wordIds: _, wordsKey: __, ...rest } = options;
    const all = getRetryWordKeys(report.value!).length ? "0" : "1";
    await redirectTo(`${route}?${new URLSearchParams({ ...rest, reportRetry: id, reportAll: all })}`);
  }

  if (report.value) {
    // A missing `review` becomes NaN, which isn't above 0, and so counts as INTEGRATED_PRACTICE.
    const feature = Number(report.value.options.review) > 0 ? "REVIEW" : "INTEGRATED_PRACTICE";
    trackEvent("result_view", feature, { contentId: report.value.id });
    refresh()
      .catch(noteMistake) // the report stands without
      .finally(() => (isRefreshing.value = false));
  }

  return {
    report,
    figures,
    filter,
    filters,
    shown,
    isPlaying,
    play,
    keepMarks,
    isRefreshing,
    isCollecting,
    collectable,
    uncollected,
    collectShown,
    practiseAgain,
  };
}
