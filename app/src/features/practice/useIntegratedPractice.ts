import { computed, ref } from "vue";
import { useAppSettingStore } from "../../core/appSetting";
import { keptRecord } from "../../core/kept";
import { showToast } from "../../platform/dialogs";
import type { AnswerOutcome, PracticeStage } from "./exercises/exercise";
import type { StagedPractice } from "./practices";
import { usePracticeRun } from "./run/usePracticeRun";
import { countedStages, firstStudyConfig, planStages, stageSwitches, starOf, type FirstAnswers } from "./studyPlan";
import type { ShownExercise } from "./usePractice";

type Note = {
  /** The stage's place in the plan. */
  at: number;
  answers: FirstAnswers;
  /** Right in the end, so that the word may be left. */
  done: PracticeStage[];
  /** The study card stands in the place of a choice that went wrong. */
  studying: boolean;
};

const reported: readonly PracticeStage[] = ["发音", "选义", "拆分", "自拼", "默写"];

export function useIntegratedPractice(practice: StagedPractice | undefined, exercise: () => ShownExercise | null) {
  const setting = useAppSettingStore();
  const config = keptRecord("studyConfig", firstStudyConfig);
  const chosen = ref(planStages(practice, config));
  const hasOwnPlan = practice === "learnAndPractise";
  const isChoiceAlone = practice === "meaningByEarTest" || practice === "meaningTest";
  const hintRequest = ref(0);

  /** The report judges a word by what its star counts. */
  const reportedStages = () => countedStages(chosen.value).filter((one) => reported.includes(one));
  const run = usePracticeRun<Note>({
    title: "单词综合测试",
    stage: ({ at }) => reportedStages().find((one) => one === chosen.value[at]) ?? "",
    stages: reportedStages,
    needs: () => (chosen.value.includes("选义") ? ["options"] : chosen.value.join() === "句默" ? ["sentence"] : []),
    feature: ({ review }) => (Number(review) > 0 ? "REVIEW" : "INTEGRATED_PRACTICE"),
    note: () => ({ at: 0, answers: {}, done: [], studying: false }),
    // Who leaves in the middle of a word learns it another time, from its card on.
    leaves: (note, quits) => (quits && hasOwnPlan ? undefined : handOver(note)),
    inSession: { unsaved: "保存失败，请点击下一词重试", inOrder: "请使用下一词继续，避免跳过学习记录" },
    prompt,
  });
  /** A word without a sentence is over with its last stage but one. */
  const plan = computed(() =>
    chosen.value.length > 1 && run.question?.sentence.enContent === ""
      ? chosen.value.filter((one) => one !== "句默")
      : chosen.value,
  );
  const stage = computed(() => plan.value[run.note.at]!);
  const isLast = computed(() => run.note.at === plan.value.length - 1);

  async function prompt(): Promise<void> {
    if (run.note.studying || stage.value === "学习") return; // the card reads itself
    if (stage.value === "句默") await run.voice.saySentence();
    else await run.voice.sayWord();
  }

  function handOver({ answers }: Note) {
    const star = starOf(answers, countedStages(plan.value));
    if (star) run.commit(star);
  }
  /** What she answered about words that she turned back from. They begin anew, but first answers hold. */
  const begun = new Map<number, FirstAnswers>();
  async function previous() {
    begun.set(run.word!.wordId, { ...begun.get(run.word!.wordId), ...run.note.answers });
    await run.previous();
  }
  /** The star is certain with the last stage's first answer; it needn't wait until the word is left. */
  function answer(isRight: boolean) {
    const { answers } = run.note;
    answers[stage.value] ??= begun.get(run.word!.wordId)?.[stage.value] ?? isRight;
    if (countedStages(plan.value).every((one) => one in answers)) handOver(run.note);
  }

  function right({ score, readingMs }: AnswerOutcome) {
    const { note } = run;
    if ((isChoiceAlone && note.answers.选义 === false) || note.done.includes(stage.value)) return;
    answer(score >= 3);
    note.done.push(stage.value);
    // Which sounds were right wants to be seen.
    if (stage.value !== "句默") run.soon(goOn, stage.value === "发音" ? 4000 : readingMs);
  }
  function wrong() {
    run.stay();
    answer(false);
  }

  /** Her microphone didn't work, and the next words don't ask for it again. */
  let isMute = false;
  async function goOn() {
    const { note } = run;
    if (stage.value === "学习" && !note.done.includes("学习")) note.done.push("学习");
    if (stage.value === "发音" && !("发音" in note.answers) && exercise()?.canSkipUnavailable) isMute = true;
    const step = isMute && plan.value[note.at + 1] === "发音" ? 2 : 1;
    if (plan.value[note.at + step]) await openStage(note.at + step);
    else await run.next();
  }
  async function openStage(at: number) {
    run.stay();
    run.voice.stop();
    run.note.at = at;
    await prompt();
  }

  /** A card that is read, a question that is right in the end, a word that was said or can't be. */
  const isStageDone = computed(
    () =>
      run.note.studying ||
      stage.value === "学习" ||
      run.note.done.includes(stage.value) ||
      (stage.value === "发音" && "发音" in run.note.answers) ||
      exercise()?.canSkipUnavailable === true,
  );
  const mayLeaveStage = () => setting.jump || isStageDone.value;
  /** By a tap on its name, or a swipe. */
  async function chooseStage(at: number) {
    if (at === run.note.at || !plan.value[at]) return;
    if (at < run.note.at || !hasOwnPlan || mayLeaveStage()) await openStage(at);
    else showToast("需完成当前练习");
  }

  const leadsToCard = computed(() => isChoiceAlone && run.note.answers.选义 === false && !run.note.studying);
  async function next() {
    if (run.ended) return run.close();
    if (leadsToCard.value) {
      run.voice.stop();
      run.note.studying = true;
    } else if (!hasOwnPlan || isLast.value) await run.next();
    else if (mayLeaveStage()) await goOn();
    else showToast("未完成本单词试题");
  }

  async function hint() {
    hintRequest.value++;
    run.stay();
    if (stage.value === "学习" || stage.value === "句默") return; // card and sentence are read by themselves
    if (stage.value === "默写") {
      run.recorder.hint();
      if (!isStageDone.value) answer(false); // letters that she was given aren't hers
    }
    await run.voice.sayWord();
  }

  /** After the settings were closed: the word on the screen begins the new plan. */
  async function changePlan() {
    if (!stageSwitches.some(({ field }) => config[field])) for (const { field } of stageSwitches) config[field] = true;
    const changed = planStages(practice, config);
    if (changed.join() === chosen.value.join()) return;
    chosen.value = changed;
    await openStage(0);
  }

  return {
    run,
    config,
    plan,
    stage,
    hintRequest,
    isStageDone,
    leadsToCard,
    right,
    wrong,
    chooseStage,
    next,
    previous,
    hint,
    changePlan,
  };
}
