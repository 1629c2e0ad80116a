/*
 * Checks the report of a practice run from its start to its place among the kept reports. Most
 * cases build a session, record answers or hints into it, and then read what is derived from it: a
 * word's status, the figures, the words to retry, the growth. The session is changed in place, so
 * the order of the recording calls is part of what each case tests.
 */
import { expect, test } from "vitest";
import {
  changeReportStages,
  endWordTestReport,
  ensureReportWord,
  getReportWordId,
  getReportWordStatus,
  getRetryWordKeys,
  grownInRun,
  recordStageAnswer,
  reportFigures,
  startReport,
  withReport,
  type ReportWord,
} from "./report";

const cat = { wordId: 1, word: "cat" };
const dog = { wordId: 2, word: "dog" };
const answered = (correct: boolean, answer = correct ? "cat" : "cut") => ({ correct, answer, expected: "cat" });
/**
 * Both words are entered before any answer, so a word that is never reached still shows up as
 * unanswered. The reportRetry option is there to be stripped by startReport.
 */
const run = (stages = ["选义", "默写"]) => {
  const session = startReport({
    title: "",
    route: "/practice",
    options: { wordIds: "1|2", reportRetry: "wt-1" },
    owner: "7",
  });
  for (const word of [cat, dog]) ensureReportWord(session, word, stages);
  return session;
};

type Step = [stage: string, answer: boolean | "hint"];
// One wrong first answer settles the word, even while 默写 is still open. A hint counts only if it
// comes before the stage's first answer, which is why the last row stays correct.
test.each<[string, Step[], string]>([
  ["nothing answered", [], "unanswered"],
  ["one stage of two answered", [["选义", true]], "unanswered"],
  ["wrong first, then right", [["选义", false], ["选义", true]], "wrong"], // prettier-ignore
  ["all right", [["选义", true], ["默写", true]], "correct"], // prettier-ignore
  ["right after a hint", [["选义", true], ["默写", "hint"], ["默写", true]], "hinted"], // prettier-ignore
  ["a hint after the answer", [["选义", true], ["默写", true], ["默写", "hint"]], "correct"], // prettier-ignore
])("%s", (_, steps, status) => {
  const session = run();
  for (const [stage, answer] of steps) {
    if (answer === "hint") recordStageAnswer(session, cat, stage, undefined, true);
    else recordStageAnswer(session, cat, stage, answered(answer));
  }
  expect(getReportWordStatus(session.words[0]!)).toBe(status);
});

test("the first answer stays; the same answer sent twice is one attempt; nothing comes after the end", () => {
  const session = run(["默写"]);
  // Four answers make three attempts: the second "cut" equals the latest one and is skipped, "cot"
  // differs and counts, and "cat" turns latestCorrect true while `first` keeps "cut".
  for (const answer of [answered(false), answered(false), answered(false, "cot"), answered(true)])
    recordStageAnswer(session, cat, "默写", answer);
  endWordTestReport(session, true, 5);
  recordStageAnswer(session, cat, "默写", answered(false));
  expect(session.words[0]!.stages[0]).toMatchObject({ first: { answer: "cut" }, latestCorrect: true, attempts: 3 });
  expect(endWordTestReport(session, false, 9)).toMatchObject({ endedAt: 5, completed: true });
});

test("a retry takes the wrong words, or all, in their order, and not the retry's own options", () => {
  const session = run(["默写"]);
  recordStageAnswer(session, dog, "默写", answered(false));
  // The cat has no answer yet, which is unanswered and not wrong, so only the dog is taken.
  expect(getRetryWordKeys(session)).toEqual(["2"]);
  expect(getRetryWordKeys(session, true)).toEqual(["1", "2"]);
  expect(session.options).toEqual({ wordIds: "1|2" });
});

test("each word counts once; helped ones aren't right, unfinished ones aren't asked, and no run takes no time", () => {
  const session = startReport({ title: "", route: "/practice", options: {}, owner: "7" }, 1000);
  const results = [true, true, true, true, true, true, false, false, "hinted", undefined];
  // The index serves as wordId, so the first word has the id 0. Its key is the text "0", which
  // isn't empty, and the word is entered like the others.
  results.forEach((result, wordId) => {
    const word = { wordId, word: "cat" };
    ensureReportWord(session, word, ["默写"]);
    if (result === "hinted") recordStageAnswer(session, word, "默写", undefined, true);
    if (result !== undefined) recordStageAnswer(session, word, "默写", answered(result !== false));
  });
  // Nine of the ten words are finished, and 6 of 9 is 66.7, rounded to 67. The run took 300 ms,
  // which rounds to 0 and is raised to 1.
  expect(reportFigures(endWordTestReport(session, true, 1300))).toEqual({
    correct: 6,
    wrong: 2,
    hinted: 1,
    unanswered: 1,
    accuracy: 67,
    seconds: 1,
  });
  // With no finished word the division is skipped; 0 / 0 would give NaN.
  expect(reportFigures(run()).accuracy).toBe(0);
});

test("stages switched off in the middle of a run don't leave it unanswered", () => {
  const session = run();
  recordStageAnswer(session, cat, "选义", answered(true));
  // The cat keeps its answered 选义, loses the open 默写 and gains 拆分. The dog has answered nothing,
  // so its whole plan is replaced.
  changeReportStages(session, ["拆分"]);
  expect(session.words.map((word) => word.stages.map((stage) => stage.name))).toEqual([["选义", "拆分"], ["拆分"]]);
  recordStageAnswer(session, cat, "拆分", answered(false));
  changeReportStages(session, ["默写"]);
  expect(session.words.map(getReportWordStatus)).toEqual(["wrong", "unanswered"]);
  expect(session.words[0]!.stages).toHaveLength(2); // a finished word stays finished
});

test("ten reports stay, the newest first, each once", () => {
  // Each run gets its own id here, since reports are told apart by it.
  const sessions = Array.from({ length: 11 }, (_, index) => ({ ...run(), id: `wt-${index}` }));
  const kept = sessions.reduce(withReport, [] as ReturnType<typeof withReport>);
  expect(kept.map((report) => report.id)).toEqual([10, 9, 8, 7, 6, 5, 4, 3, 2, 1].map((index) => `wt-${index}`));
  // Saving wt-4 again takes out its earlier copy and puts the new one in front.
  expect(withReport(kept, sessions[4]!).map((report) => report.id).slice(0, 2)).toEqual(["wt-4", "wt-10"]); // prettier-ignore
});

// Without a wordId the key is tried. An id must be all digits with no leading zero, so "012" isn't
// one.
test.each([
  [{ key: "12" }, "12"],
  [{ key: "012" }, ""],
  [{ key: "ice cream" }, ""],
  [{ key: "ice cream", wordId: 12 }, "12"],
])("%j is the server's word %j", (word, id) => expect(getReportWordId(word as ReportWord)).toBe(id));

test("a word known at once grows from where it stood before the run; a wrong one doesn't, nor does a flower", () => {
  const session = startReport({ title: "", route: "/practice", options: {}, owner: "7" });
  const met = (wordId: number, word: string, known: number) => ({ wordId, word, studyType: 0, known });
  const knows = (word: ReturnType<typeof met>, correct: boolean) => {
    ensureReportWord(session, word, ["选义"]);
    // By now the word's count has gone up by one, but the entry keeps the growth from its first
    // registration: the cat reports 2, not 3. The dog falls out for its wrong answer, the pig
    // because it was full grown already.
    recordStageAnswer(session, { ...word, known: word.known + 1 }, "选义", answered(correct));
  };
  knows(met(1, "cat", 2), true);
  knows(met(2, "dog", 1), false);
  knows(met(3, "pig", 9), true);
  expect(grownInRun(session)).toEqual([2]);
});
