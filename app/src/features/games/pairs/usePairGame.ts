/*
 * Runs a round of the pair game on its page: it loads or resumes a round, passes taps to the rules
 * in pairGame and turns their outcomes into sounds, captions and short-lived marks. The round
 * itself lives in `game`, which those rules change in place; nearly every change is followed by a
 * save under the learner's key. A matching tap opens the merged card, closeMerged collects the
 * pair, and an empty table is then dealt anew. Deals, wrong marks and refills end by timers, so
 * showing, hiding and restarting the page all settle what was under way.
 */
import { computed, reactive, ref, watch } from "vue";
import { useAppSettingStore } from "../../../core/appSetting";
import { getWordDetailsV4 } from "../../../core/calls/words";
import { accountNumber } from "../../../core/session";
import { confirmDialog } from "../../../platform/dialogs";
import { onHide, onShow, pageQuery, usePage } from "../../../platform/pages/hooks";
import { readStored, writeStored } from "../../../platform/storage";
import { viewport } from "../../../platform/viewport";
import { pitchOfChain } from "../shared/gameSounds";
import { numberOption, sanitizeGameOptions, type GameLaunchOptions } from "../shared/launch";
import { marksOf } from "../../words";
import { Unplayable, useGameLoad } from "../shared/useGameLoad";
import { useGameMusic } from "../shared/useGameMusic";
import { useGamePage } from "../shared/useGamePage";
import {
  buildPairReport,
  completePairMerge,
  createPairGameState,
  dealPairCards,
  preparePairWords,
  selectPairCard,
  tidyPairCards,
  type PairCard,
  type PairGameState,
  type PairWord,
} from "./pairGame";
import { buildPairProgressKey, createPairProgressStore, validatePairGame } from "./pairProgress";
import { useMergedCard } from "./useMergedCard";

const mosaicKey = "word-pair-game-word-mosaic";
const firstCaption = "先选英文，再找对应释义";
const currentOwner = () => accountNumber() || "guest";
/** The word as the star and the flower know it. */
export const markable = (word: PairWord) => ({ ...word, id: Number(word.id) });

export function usePairGame() {
  const setting = useAppSettingStore();
  const here = usePage();
  const { sounds, tracker, voice, isShown, soon, cancel } = useGamePage("WordPairGame");
  const store = createPairProgressStore();

  const options = ref<GameLaunchOptions>(sanitizeGameOptions(pageQuery()));
  // The learner for whom the round was loaded, kept so that a later change of account can be
  // noticed.
  const owner = ref("");
  const game = ref<PairGameState>(createPairGameState([]));
  const caption = ref(firstCaption);
  const skipped = ref(0);
  const saveFailed = ref(false);
  const isCollectionOpen = ref(false);

  const isTablet = computed(() => viewport.isTablet || viewport.width >= 700);
  const mostPairs = computed(() => (isTablet.value ? 15 : 10));
  const wordsLeft = computed(() => game.value.words.length - game.value.cursor);
  // `selected` holds a card id such as "12:word", so the word is found by building the same id.
  const heldWord = computed(
    () => game.value.selected && game.value.words.find(({ id }) => `${id}:word` === game.value.selected),
  );
  const isComplete = computed(() => game.value.phase === "complete");
  const report = computed(() => buildPairReport(game.value));

  /* What the table shows for a moment. */
  const isDealing = ref(false);
  /** Cards of a later deal are still arriving. */
  const shownBatch = ref(0);
  const isArranging = ref(false);
  const wrongCard = ref("");
  const hintedCard = ref("");
  // While cards arrive or a pair is merging, taps, deals, hints and tidying are refused.
  const isBusy = computed(() => isDealing.value || game.value.phase === "merging");
  const canDeal = computed(() => !isBusy.value && wordsLeft.value > 0 && game.value.cards.length < 2 * mostPairs.value);
  // Ends whatever is shown only for a moment. `shownBatch` catches up with the round, so only
  // cards of a later deal count as arriving.
  function settle() {
    isDealing.value = false;
    isArranging.value = false;
    shownBatch.value = game.value.batch;
    wrongCard.value = "";
    hintedCard.value = "";
  }

  // A mark that is set anywhere belongs to the saved round too.
  const marks = () => game.value.collected.map((word) => ({ ...marksOf(markable(word)) }));
  // `marks` builds new objects each time, so this also runs when a pair is collected. Writing
  // equal values back triggers nothing in Vue, so it comes to rest.
  watch(marks, (now) => {
    for (const [place, { collect, studyType, wordNo = 0 }] of now.entries())
      Object.assign(game.value.collected[place]!, { collect, studyType, wordNo });
    save();
  });

  function saveNow() {
    // Before a round is loaded there is nothing to store, and the empty state would be refused as
    // invalid.
    if (game.value.words.length) saveFailed.value = !store.save(owner.value, options.value, game.value);
  }
  /** A long round takes a while to write: first the finger gets its answer. */
  const save = () => soon("save", 60, saveNow);

  const isHers = () => owner.value === currentOwner();
  // `leave` is taken out here because the rest is spread into the returned object.
  const { leave: leaveCard, ...mergedCard } = useMergedCard(voice, () => game.value.pending?.word, { isHers, save });

  const {
    reply,
    state,
    failure: loadFailure,
    open,
  } = useGameLoad(
    async () => {
      owner.value = currentOwner();
      const { wordIds, resume, review, index } = options.value;
      // `resume` is itself the key of a stored round. Otherwise the key is built from the words:
      // "30|4" without a review gives "0:30|4".
      const saved = store.load(resume ?? buildPairProgressKey(options.value));
      if (saved) return { saved };
      if (resume !== undefined) throw new Unplayable("这份进度已失效，请返回重新选择。");
      if (!wordIds) throw new Unplayable("还没有选择单词，请返回选择后再来。");
      const { list } = await getWordDetailsV4({ wordIds, review: numberOption(review) });
      const words = preparePairWords(list, setting.isIpaUS, numberOption(index));
      if (!words.length) throw new Unplayable("这些单词暂时没有可配对的释义，请返回选择其他单词。");
      // Everything that was fetched but not taken counts as skipped, doubles included: 12 records
      // and 10 words give 2.
      return { words, skipped: list.length - words.length };
    },
    () => "单词请求失败，请检查网络后重试。",
  );
  const failure = computed(() => (owner.value && !isHers() ? "账号已切换，请返回重新进入" : loadFailure.value));

  watch(reply, (found) => {
    if (!found) return;
    skipped.value = found.skipped ?? 0;
    if (found.words) return begin(found.words);
    const { wordIds, review } = found.saved.options;
    // A round opened by `resume` takes over its stored options, so that later saves go to the same
    // key.
    options.value = { wordIds, review: String(review) };
    // This makes a copy, so playing doesn't alter the reply. It can't be null, since the store
    // lists only rounds that pass the same check.
    game.value = validatePairGame(found.saved.game)!;
    settle();
    tracker.restart();
    caption.value = "已恢复上次进度，继续收集吧";
    // A round may have been stored after its last card was collected and before the refill came,
    // so its table can be empty.
    dealWhenEmpty();
    // A round stored in the middle of a merge still has its pair open and may lack the sentence.
    void mergedCard.findExample();
  });

  function begin(words: readonly PairWord[]) {
    tracker.restart();
    sounds.stop();
    voice.stop();
    // Timed steps of the former round, such as a refill, must not act on the new one.
    cancel();
    game.value = createPairGameState(words);
    isCollectionOpen.value = false;
    // Must follow the new state, whose batch is 0: the first deal becomes batch 1 and is seen as
    // arriving. The collection is closed above because `deal` refuses while it is open.
    settle();
    caption.value = firstCaption;
    deal(viewport.height < 760 ? 3 : 4);
  }

  /** Counts the deals, so that the table can go back to its top. */
  const deals = ref(0);
  function deal(count = 5) {
    if (isBusy.value || isCollectionOpen.value) return;
    // No cards come back when the table is full or all words are dealt; the words left tell which
    // caption fits.
    if (!dealPairCards(game.value, count, mostPairs.value).length) {
      caption.value = wordsLeft.value ? "台面满啦，先完成几组配对" : "最后这些卡，配完就完成啦";
      return;
    }
    isDealing.value = true;
    deals.value++;
    caption.value = "新卡已到，找找它们的搭档";
    sounds.play("deal");
    soon("deal", 600, settle);
    save();
  }
  function dealWhenEmpty() {
    if (game.value.phase === "playing" && !game.value.cards.length) deal();
  }

  function tap(card: PairCard) {
    tracker.input();
    if (isBusy.value || isCollectionOpen.value) return;
    wrongCard.value = "";
    hintedCard.value = "";
    const outcome = selectPairCard(game.value, card.id);
    if (outcome.type === "selected") {
      sounds.play("select");
      caption.value = "找到它的中文搭档";
      void mergedCard.sayWord(outcome.word);
    } else if (outcome.type === "cancelled") {
      sounds.play("select");
      caption.value = firstCaption;
    } else if (outcome.type === "choose-word") caption.value = "先拿起一张英文卡吧";
    else if (outcome.type === "wrong") {
      sounds.play("wrong");
      caption.value = "还差一点，再找找它的搭档";
      wrongCard.value = outcome.cardId;
      soon("wrong", 360, () => (wrongCard.value = ""));
    } else if (outcome.type === "matched") {
      // The streak grows only when the merge is completed, hence the 1: the third pair in a row
      // finds a streak of 2 and is played as 3.
      sounds.play("matchCelebrate", pitchOfChain(game.value.streak + 1));
      void mergedCard.findExample();
    }
    save();
  }

  function closeMerged() {
    // A second call finds no pending pair and stops here, so a pair is collected and counted once.
    if (!completePairMerge(game.value)) return;
    // A sentence that is still on its way is dropped from now on.
    leaveCard();
    voice.stop();
    sounds.play(isComplete.value ? "win" : "collect");
    const { streak } = game.value;
    caption.value = streak >= 3 ? `漂亮！连续配对 ${streak} 次` : "完整单词卡，收好啦";
    if (isComplete.value) tracker.finish();
    save();
    soon("refill", 400, dealWhenEmpty);
  }

  function hint() {
    const word = heldWord.value;
    if (isBusy.value || !word) return;
    sounds.play("hint");
    // Searched by `pairId` and not by card id, since words of equal meaning may have swapped their
    // cards.
    hintedCard.value = game.value.cards.find(({ pairId, kind }) => pairId === word.id && kind === "meaning")!.id;
    // A hint puts the word among the wrong ones in the report, but adds nothing to earlier errors:
    // 2 stays 2.
    game.value.errors[word.id] ||= 1;
    game.value.streak = 0;
    caption.value = "描边的释义卡，是它的搭档";
    save();
  }
  function tidy() {
    if (isBusy.value) return;
    sounds.play("tidy");
    tidyPairCards(game.value);
    // Counted like a deal, so that the table goes back to its top.
    deals.value++;
    caption.value = "整理好了，再找找看";
    isArranging.value = true;
    soon("arrange", 350, () => (isArranging.value = false));
    save();
  }
  function openCollection() {
    if (isBusy.value) return;
    if (game.value.collected.length) isCollectionOpen.value = true;
    else caption.value = "配对成功的完整卡片，会收进这里";
  }
  function closeCollection() {
    isCollectionOpen.value = false;
    // Nothing is dealt while the collection is open, so a refill that fell due meanwhile is made
    // up for here, after the flag is cleared.
    dealWhenEmpty();
  }

  async function restart() {
    const wanted = await confirmDialog({
      title: "重新开始本轮？",
      text: "本轮配对进度将清零，其他词组的进度会保留。",
    });
    // The account may have changed while the dialog was open. The new round has the same key, so
    // its first save replaces the old progress.
    if (wanted && isHers()) begin(game.value.words);
    return wanted;
  }
  /** A round of its own; the finished one stays as it was. */
  function practiseWrong() {
    const { wrong } = report.value;
    // Set before `begin`, whose deal saves under these options. Wrong words 30 and 4 give "30|4".
    options.value = { wordIds: wrong.map(({ id }) => id).join("|"), review: options.value.review };
    begin(wrong);
  }

  const mosaic = ref(readStored(mosaicKey) === true);
  watch(mosaic, (on) => writeStored(mosaicKey, on));

  useGameMusic(voice, () => isShown.value && !failure.value && game.value.words.length > 0 && !here.layers.length);
  onShow(() => {
    // The store remembers the learner's other rounds between saves. Without this, the next save
    // could write back an old copy over rounds played elsewhere.
    store.readAnew();
    if (!game.value.words.length || !isHers()) return;
    settle();
    if (!isCollectionOpen.value) dealWhenEmpty();
  });
  onHide(() => {
    // Saved at once and not after the usual delay, as the page may not come back.
    saveNow();
    settle();
  });

  return reactive({
    options,
    game,
    state,
    failure,
    open,
    caption,
    skipped,
    saveFailed,
    save: saveNow,
    isTablet,
    wordsLeft,
    heldWord,
    isComplete,
    report,
    isDealing,
    shownBatch,
    isArranging,
    wrongCard,
    hintedCard,
    isBusy,
    canDeal,
    deals,
    deal,
    tap,
    ...mergedCard,
    closeMerged,
    hint,
    tidy,
    isCollectionOpen,
    openCollection,
    closeCollection,
    restart,
    practiseWrong,
    mosaic,
    stopVoice: voice.stop,
  });
}
export type PairGame = ReturnType<typeof usePairGame>;
