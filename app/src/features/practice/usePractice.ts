import { computed, ref } from "vue";
import { useAppSettingStore } from "../../core/appSetting";
import { showToast } from "../../platform/dialogs";
import type { AnswerOutcome } from "./exercises/exercise";
import { usePracticeRun } from "./run/usePracticeRun";
import { exerciseOf, practices } from "./practices";
import { specialPractices } from "./specialPractices";

/**
 * What an exercise tells of itself: whether all is laid or typed, whether it lacks a gap to fill, and whether another try
 * is the next thing to do.
 */
export type ShownExercise = { spellingSolved?: boolean; canSkipUnavailable?: boolean; asksAgain?: boolean };

/** The first answer to a word decides; after a wrong one the word is studied before the run goes on. */
type Note = {
  status: "pending" | "correct" | "wrong";
  /** Letters: help came, or one was changed, before the word stood there. */
  corrected: boolean;
  studying: boolean;
};

export function usePractice(type: number, exercise: () => ShownExercise | null) {
  const setting = useAppSettingStore();
  const name = exerciseOf(type);
  const practice = specialPractices[name];
  const { title } = practices[name];
  const stages = practice.stage ? [practice.stage] : [];
  const hintRequest = ref(0);

  const run = usePracticeRun<Note>({
    title: "单词专项测试",
    stage: () => practice.stage ?? "",
    stages: () => stages,
    needs: () => practice.needs,
    note: () => ({ status: "pending", corrected: false, studying: false }),
    isOver: ({ status }) => status === "correct",
    inSession: { unsaved: "保存失败，请点击下一题重试", inOrder: "请按顺序完成学习" },
    prompt,
  });

  async function prompt(): Promise<void> {
    if (run.note.studying) return; // the card reads itself
    const { voice, question } = run;
    if (practice.opensWith === "word") await voice.sayWord();
    else if (practice.opensWith === "spelling") await voice.saySpelling();
    else if (practice.opensWith === "meaning") await voice.sayMeaning();
    else if (practice.opensWith === "sentence") await voice.saySentence();
    else if (setting.wxtkSpeakCn) await voice.sayChinese(question!.sentence.cnContent);
  }

  // The star leaves with the answer, not with the next tap: whoever closes the app now has answered all the same.
  function settle(isRight: boolean) {
    run.note.status = isRight ? "correct" : "wrong";
    run.commit(isRight ? 3 : 2);
  }

  function right({ readingMs }: AnswerOutcome) {
    if (run.note.status !== "pending") return;
    settle(!run.note.corrected);
    if (practice.movesOn && setting.autoJump) run.soon(run.next, readingMs);
  }
  function wrong() {
    if (practice.isCorrected) return correct();
    if (run.note.status !== "pending") return;
    settle(false);
    if (practice.endsWithSlip) run.soon(study); // which letters were refused is seen first
  }
  function correct() {
    run.note.corrected = true;
  }

  function study() {
    run.stay();
    run.voice.stop();
    run.note.studying = true;
  }

  /** After a wrong answer; most pieces and letters are laid to the end first. */
  const leadsToCard = computed(
    () =>
      run.note.status === "wrong" &&
      !run.note.studying &&
      (practice.endsWithSlip === true || exercise()?.spellingSolved !== false),
  );

  const isDone = computed(
    () => run.note.studying || run.note.status === "correct" || exercise()?.canSkipUnavailable === true,
  );

  async function next() {
    if (run.ended) return run.close();
    if (isDone.value) return run.next();
    if (leadsToCard.value) return study();
    const isBegun = run.note.status === "wrong" || practice.isCorrected;
    showToast((isBegun && practice.unfinished) || "请先完成本题");
  }

  async function hint() {
    hintRequest.value++;
    if (run.note.studying) return;
    if (practice.reportsHints) run.recorder.hint();
    if (practice.opensWith === "spelling") await run.voice.sayWord();
    else if (practice.opensWith !== "sentence") await prompt(); // a sentence is read by its exercise
  }

  return { title, practice, run, hintRequest, isDone, leadsToCard, right, wrong, correct, next, hint };
}
