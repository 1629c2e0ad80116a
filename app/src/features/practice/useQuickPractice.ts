import { computed, ref } from "vue";
import { getStudyWords } from "../../core/calls/study";
import { useAppSettingStore } from "../../core/appSetting";
import { getWordDetailsV3 } from "../../core/calls/words";
import { showToast } from "../../platform/dialogs";
import type { AnswerOutcome } from "./exercises/exercise";
import { usePracticeRun } from "./run/usePracticeRun";

/** A word is chosen, studied when that went wrong, and spelled. */
type Note = {
  phase: "pick" | "study" | "spell";
  /** A word that she has forgotten often is studied before it is asked. */
  isShownFirst?: boolean;
  /** -1 not answered, 1 chosen wrong, 2 spelled wrong, 3 or 4 chosen right, 5 spelled too. */
  score: number;
  /** The next tap on the way on leaves the word unspelled. */
  mayLeave: boolean;
  isOver: boolean;
};

const stageNames = { pick: "选义", study: "", spell: "默写" };

export function useQuickPractice() {
  const setting = useAppSettingStore();
  const spells = setting.showSpell !== 2; // a change counts from the next run on
  const hintRequest = ref(0);

  const run = usePracticeRun<Note>({
    title: "单词学习测试",
    stage: ({ phase }) => stageNames[phase],
    stages: () => (spells ? ["选义", "默写"] : ["选义"]),
    needs: () => ["options"],
    feature: ({ review, unitName }) => (Number(review) > 0 ? "REVIEW" : unitName ? "UNIT_STUDY" : "WORD_STUDY"),
    // Without words in the address: those that are due, or what the plan has for this unit.
    askWords: ({ review, bookId, unit = "" }) =>
      Number(review) === 1
        ? getWordDetailsV3({ wordIds: "", review: 1, bookId })
        : getStudyWords({ bookId, unitName: unit }),
    note: () => ({ phase: "pick", score: -1, mayLeave: false, isOver: false }),
    isOver: (note) => note.isOver,
    leaves: ({ score }) => score > 0 && run.commit(score),
    inSession: { unsaved: "保存失败，请重试当前单词", inOrder: "请按顺序完成学习" },
    prompt: async (): Promise<void> => {
      const { note } = run;
      if (run.question!.stubborn && note.score < 0 && !note.isShownFirst) {
        Object.assign(note, { phase: "study", isShownFirst: true });
        showToast("这个词忘过几次，先看一看");
      }
      if (note.phase !== "study") await run.voice.sayWord();
    },
  });

  /** The word's star is certain. A weak word comes back when all others have had their turn. */
  function settle() {
    const { note, word } = run;
    if (note.isOver) return;
    note.isOver = true;
    run.commit(note.score);
    if (note.score < 3) run.words.push({ ...word! });
  }

  async function leaveWord() {
    settle();
    await run.next();
    if (run.ended) showToast("已经全部完成🍄");
  }
  async function afterChoice() {
    if (!spells) return leaveWord();
    run.stay();
    run.note.phase = "spell";
  }

  function chosen({ score, readingMs }: AnswerOutcome) {
    if (run.note.score > 0) return; // put right; the first answer counts
    run.note.score = score;
    if (!spells) settle();
    if (setting.autoJump) run.soon(afterChoice, readingMs);
  }
  function chosenWrong() {
    if (run.note.score < 0) run.note.score = 1;
  }

  function spelled() {
    const { note } = run;
    if (setting.spellCalculate && note.score >= 3) note.score = 5;
    settle();
    run.soon(leaveWord);
  }
  function spelledWrong() {
    if (setting.spellCalculate) run.note.score = 2;
  }

  const isDone = computed(
    () => run.note.isOver || run.note.phase === "study" || (run.note.phase === "pick" && run.note.score > 0),
  );

  async function next() {
    if (run.ended) return run.close();
    const { note } = run;
    if (note.phase === "pick") {
      if (note.score < 0) return showToast("需完成选择");
      if (note.score < 3) {
        run.voice.stop();
        note.phase = "study";
        return;
      }
    }
    if (note.phase === "study" && note.score < 0) {
      run.stay();
      note.phase = "pick";
      return run.voice.sayWord();
    }
    if (note.phase !== "spell") {
      await afterChoice();
      if (spells) await run.voice.sayWord();
      return;
    }
    if (note.isOver || note.mayLeave) return leaveWord();
    note.mayLeave = true;
    showToast("再按一次跳过");
  }

  async function hint() {
    hintRequest.value++;
    if (run.note.phase !== "spell") return;
    run.recorder.hint();
    if (!run.note.isOver) spelledWrong(); // she copies it
    await run.voice.sayWord();
  }

  return { run, hintRequest, isDone, chosen, chosenWrong, spelled, spelledWrong, next, hint };
}
