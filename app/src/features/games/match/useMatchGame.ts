/*
 * Runs one screen of a matching game: it turns loaded words into a game state, answers taps on
 * either side and hands the page one reactive object. The rules come from matchGame; here they are
 * joined to sounds, haptics, feedback text and timed steps. Words are dealt in groups, a tap goes
 * through pickCard, and the last pair of a group schedules either the next deal or the finish.
 * Each deal begins with a reset, so that no mark or timed step of the former group reaches into
 * the new one.
 */
import { computed, reactive, ref, watch } from "vue";
import { useAppSettingStore } from "../../../core/appSetting";
import { triggerHapticFeedback } from "../../../platform/haptics";
import { onShow, pageQuery } from "../../../platform/pages/hooks";
import { pitchOfChain } from "../shared/gameSounds";
import { useGamePage } from "../shared/useGamePage";
import { useGameWords } from "../shared/useGameWords";
import {
  collectedInGroup,
  createMatchGame,
  dealAgain,
  dealGroup,
  isAllDone,
  isGroupDone,
  pairToFind,
  pickCard,
  type MatchCard,
  type MatchGame,
  type Side,
} from "./matchGame";

type Feedback = { kind: "idle" | "success" | "wrong"; text: string };
const idle: Feedback = { kind: "idle", text: "选一个单词，再找它的中文伙伴" };
type Rows = Partial<Record<Side, number>>;

export function useMatchGame() {
  const setting = useAppSettingStore();
  const { sounds, tracker, voice, isShown, soon, cancel } = useGamePage("Xiaoxiaole");
  // An empty game until the words arrive, so that the computed values and onShow have something to
  // read; onShow asks for `size` for that reason.
  const game = ref<MatchGame>(createMatchGame([]));
  const feedback = ref(idle);
  const isFinished = ref(false);
  const showsWords = ref(true);
  const wrongPair = ref<Rows>({});
  const hintedPair = ref<Rows>({});
  /** Words that she mistook or had shown to her. */
  const helped = ref(new Set<string>());
  /** Right pairs in a row: the sound climbs with them. */
  let chain = 0;

  const { words, state, failure, canRetry, open } = useGameWords(pageQuery(), () => setting.isSimpleTrans);
  watch(words, (found) => {
    if (!found) return;
    game.value = createMatchGame(found);
    helped.value.clear();
    deal();
  });

  function deal() {
    reset();
    dealGroup(game.value);
    sounds.play("deal");
  }
  function reset() {
    tracker.restart();
    cancel();
    clearMarks();
    isFinished.value = false;
    feedback.value = idle;
  }
  function clearMarks() {
    wrongPair.value = {};
    hintedPair.value = {};
  }

  function tap(side: Side, row: number) {
    tracker.input();
    // Finished cards still have their row and can be tapped, so they are turned away before
    // anything is said or picked.
    if (isFinished.value || game.value[side][row]!.finish) return;
    if (side === "english") void sayCard(game.value.english[row]!);
    const outcome = pickCard(game.value, side, row);
    if (outcome === "picked") return sounds.play("select");
    clearMarks();
    if (outcome === "matched") return succeed();
    chain = 0;
    // The word that counts as mistaken is the English one, whichever side was tapped second. This
    // relies on pickCard leaving the first card `current` after a wrong try.
    const mistaken = side === "english" ? game.value.english[row] : game.value.english.find(({ current }) => current);
    helped.value.add(mistaken!.word);
    const first = side === "english" ? "meanings" : "english";
    // With English row 0 held and meaning row 2 tapped, this gives { meanings: 2, english: 0 }.
    wrongPair.value = { [side]: row, [first]: game.value[first].findIndex(({ current }) => current) };
    soon("wrong", 450, () => (wrongPair.value = {}));
    feedback.value = { kind: "wrong", text: "还差一点点，再找找它的小伙伴" };
    sounds.play("wrong");
    triggerHapticFeedback();
  }

  /** Always in the British voice, from the same recording for everybody: this is an ear's test, too. */
  const sayCard = ({ word, audio }: MatchCard) =>
    voice.sayWord({ word, ukAudio: audio }, { accent: "uk", alike: true });

  function succeed() {
    sounds.play("matchCelebrate", pitchOfChain(++chain));
    feedback.value = { kind: "success", text: "配对成功！又找到一对好朋友" };
    if (!isGroupDone(game.value)) return;
    // Only the text is changed here, which is possible because a fresh object was set just above;
    // `idle` is shared and must not be written to.
    feedback.value.text = isAllDone(game.value) ? "全部配对成功，太棒啦！" : "这一组收集完成，下一组马上来！";
    goOnSoon();
  }
  const goOnSoon = () => soon("advance", 2000, goOn);
  function goOn() {
    if (!isAllDone(game.value)) return deal();
    isFinished.value = true;
    tracker.finish();
    sounds.play("win");
  }

  function hint() {
    const pair = pairToFind(game.value);
    if (!pair || isFinished.value) return;
    hintedPair.value = pair;
    helped.value.add(game.value.english[pair.english]!.word);
    soon("hint", 3500, () => (hintedPair.value = {}));
    sounds.play("hint");
  }
  function switchWords() {
    sounds.play("tidy");
    showsWords.value = !showsWords.value;
  }
  function playAgain() {
    reset();
    dealAgain(game.value);
    sounds.stop();
    sounds.play("deal");
  }

  // What was to come when she looked away comes when she is back.
  watch(isShown, clearMarks);
  onShow(() => {
    if (game.value.size && isGroupDone(game.value) && !isFinished.value) goOnSoon();
  });

  // `reactive` unwraps the refs, so the page reads them without `.value`. `share` divides by 1
  // when there are no words and is then 0: 3 of 12 collected give 0.25.
  return reactive({
    game,
    state,
    failure,
    canRetry,
    open,
    feedback,
    isFinished,
    showsWords,
    wrongPair,
    hintedPair,
    helped,
    isGroupDone: computed(() => isGroupDone(game.value)),
    collectedInGroup: computed(() => collectedInGroup(game.value)),
    share: computed(() => game.value.collected / (game.value.words.length || 1)),
    tap,
    hint,
    switchWords,
    playAgain,
  });
}
