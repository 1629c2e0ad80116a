/*
 * Runs one battle on the page: it loads cards and monsters, offers a kept battle or begins a fresh
 * one, and leads a used card through its steps. `turn` holds the step and decides what may be
 * done, while `battle` holds the state that answerCard changes at once and the steps then show bit
 * by bit. The waits between steps go through `lasts`, which compares the `run` counter, so a wait
 * from a battle that has been replaced stops there. Both begin and goOn enter through `start`, and
 * an answer is saved before its victory is reported.
 */
import type { BattleMonster } from "@velmo/protocol";
import { computed, onScopeDispose, reactive, ref, shallowRef, watch } from "vue";
import { useAppSettingStore } from "../../../core/appSetting";
import { listMyCards } from "../../../core/calls/cards";
import { noteMistake } from "../../../core/mistakes";
import { getBattleWords } from "../../../core/calls/games";
import { commitWordReview, sendAnswers, unsentAnswers } from "../../../core/scoreSubmitQueue";
import { accountNumber } from "../../../core/session";
import { confirmDialog, showToast } from "../../../platform/dialogs";
import { ownDrawing } from "../../../platform/drawings";
import { triggerHapticFeedback } from "../../../platform/haptics";
import { pageQuery } from "../../../platform/pages/hooks";
import { viewport } from "../../../platform/viewport";
import { handedWords } from "../../../study/handedWords";
import { useExitGuard } from "../../../ui/exitGuard";
import { gamePreferences } from "../shared/preferences";
import { Unplayable, useGameLoad } from "../shared/useGameLoad";
import {
  answerCard,
  damageAt,
  fitHand,
  monsterOf,
  newBattle,
  termsOf,
  type Battle,
  type BattleCard,
  type BattleSource,
} from "./battle";
import { anyCardPicture } from "./cardPictures";
import { questionOf, type BattleQuestion } from "./question";
import { forgetBattle, keptBattle, saveKey, type Run } from "./saves";
import { useBattleSounds } from "./useBattleSounds";
import { useMonsterSpeech } from "./useMonsterSpeech";
import { useWinnings } from "./useWinnings";

const flyMs = 500;
const hitMs = 1000;

/** The way of a card: it flies to the monster, asks its question and is answered; a right answer hits. */
type Turn =
  | { step: "choosing" | "over" }
  | { step: "flying"; card: BattleCard }
  | { step: "asked"; question: BattleQuestion }
  | { step: "answered"; question: BattleQuestion; blow?: Hit }
  | { step: "hit"; blow: Hit };
/**
 * `monster` is the number of the one that was struck, which may no longer be the current one.
 */
type Hit = { monster: number; damage: number; falls: boolean };

type Found = { cards: BattleCard[]; monster: BattleMonster[] };
async function wordCards(wordIds: readonly number[]): Promise<Found> {
  const { list, monster } = await getBattleWords({ wordIds: wordIds.join("|") });
  return { cards: list.map((card) => ({ ...card, image: anyCardPicture() })), monster };
}
async function ownCards(): Promise<Found> {
  const { page, monster } = await listMyCards({ pageSize: 5000 });
  // Own cards carry no `word`, so wordOf falls back to the title.
  return { cards: page.list.map(({ id, title, trans, image }) => ({ id, title, trans, image })), monster };
}

export function useBattle() {
  const setting = useAppSettingStore();
  const query = pageQuery<{ fromType?: string; wordIds?: string; wordsKey?: string }>();
  const source: BattleSource = query.fromType === "2" ? 2 : 1;
  const wordIds = handedWords(query);
  const key = saveKey(accountNumber(), source, wordIds);
  // The shorter side decides, so turning the device changes nothing: 390 by 844 gives 3 cards, 768
  // by 1024 gives 5.
  const handSize = computed(() => (Math.min(viewport.width, viewport.height) >= 600 ? 5 : 3));

  const battle = ref<Battle>();
  // A kept battle waits here until goOn takes it up or begin throws it away.
  const pending = ref<{ battle: Battle; run: Run }>();
  const { isShown, effect, voice } = useBattleSounds(() => battle.value !== undefined);
  const { speech, say } = useMonsterSpeech();
  const winnings = useWinnings(key, isShown);

  const {
    reply: found,
    failure,
    isUnplayable,
    open,
  } = useGameLoad(
    async () => {
      const { cards, monster } = await (source === 2 ? wordCards(wordIds) : ownCards());
      // newBattle reads the first monster unasked, and without cards there would be no hand to
      // play.
      if (!cards.length || !monster.length) throw new Unplayable("当前没有可用于战斗的卡牌或怪兽");
      // curMonsterIndex walks this list upwards, and keptBattle compares a saved monsterId with
      // the one at the same index, so the order must be the same at each load.
      return { cards, monsters: monster.sort((a, b) => a.monster - b.monster) };
    },
    () => "战斗加载失败，请返回后重试",
  );
  watch(found, (loaded) => {
    if (!loaded) return;
    pending.value = keptBattle(key, source, loaded.cards, loaded.monsters);
    if (!pending.value) begin();
    void drawAhead(loaded.monsters);
  });
  /** Without a network the next monsters come all the same. */
  async function drawAhead(monsters: readonly BattleMonster[]) {
    // One drawing after another; the catch keeps a failed one from ending the loop for those
    // behind it.
    for (const { image } of monsters) await ownDrawing(image).catch(() => undefined); // the arena tries again
  }

  function start(next: Battle, kept?: Run) {
    // Raised first, so that waits of the former battle find themselves outdated.
    run++;
    pending.value = undefined;
    turn.value = { step: "choosing" };
    winnings.begin(kept);
    // A battle kept with 5 cards and gone on with at 3 puts its last 2 into the reserve before it
    // is shown.
    fitHand(next, handSize.value);
    battle.value = next;
  }
  function begin() {
    // From here until the next save nothing is kept, so the old battle can't be offered again.
    forgetBattle(key);
    const { cards, monsters } = found.value!;
    start(newBattle(source, monsters, cards, handSize.value));
  }
  /** Once more, with the cards that she has won, unless they take long. */
  async function again() {
    // Only a deck of own cards can have grown through winnings; book words stay as they were
    // loaded.
    if (source === 1 && winnings.winCards.value) {
      // After 4 seconds this resolves to undefined, and the battle begins with the cards already
      // there.
      const late = new Promise<undefined>((resolve) => setTimeout(resolve, 4000, undefined));
      const fresh = await Promise.race([ownCards().catch(noteMistake), late]);
      if (fresh && found.value) found.value.cards = fresh.cards;
    }
    // During the wait another battle may have begun; beginning again would throw that one away.
    if (turn.value.step === "over") begin();
  }
  const goOn = () => start(pending.value!.battle, pending.value!.run);
  function chooseMode(mode: number) {
    battle.value!.status.examType = mode;
    winnings.save(battle.value!);
  }
  async function restart() {
    if (await confirmDialog({ title: "提示", text: "确认要重新开始？🔨" })) begin();
  }

  const turn = shallowRef<Turn>({ step: "choosing" });
  const question = computed(() => ("question" in turn.value ? turn.value.question : undefined));
  const blow = computed(() => ("blow" in turn.value ? turn.value.blow : undefined));
  // Stays the same from the flight until the answer has been shown, and is 0 when no card is in
  // play.
  const flying = computed(() => (turn.value.step === "flying" ? turn.value.card : question.value?.card)?.id ?? 0);
  /** The beaten monster falls before the next one comes. */
  const monster = computed(() => {
    // answerCard has already moved on to the next monster, so while a blow is shown its own number
    // comes first.
    const shown = blow.value?.monster ?? (battle.value && monsterOf(battle.value).monster);
    return battle.value?.monsters.find((one) => one.monster === shown);
  });
  /** On a narrower window the last cards go back to the reserve; an open question is answered first. */
  watch(handSize, (size) => battle.value && !question.value && fitHand(battle.value, size));

  /** Counts the battles: what was on its way when one ended belongs to none any more. */
  let run = 0;
  // Leaving the page ends the waits in the same way as a new battle does.
  onScopeDispose(() => run++);
  /** False when the battle has ended, or another has begun, meanwhile. */
  async function lasts(ms: number, mine = run) {
    // `mine` is taken when the wait begins: if run 3 waits and a restart makes it 4, the answer is
    // false.
    await new Promise((resolve) => setTimeout(resolve, ms));
    return mine === run;
  }

  async function use(card: BattleCard) {
    if (turn.value.step !== "choosing") return showToast("当前攻击未结束 wait plz");
    // Set before the wait, so a second card used during the flight is turned away above.
    turn.value = { step: "flying", card };
    effect("card");
    if (!(await lasts(flyMs))) return;
    // Read after the flight, so a mode chosen meanwhile already holds for this question.
    const { status, deck } = battle.value!;
    const asked = questionOf(card, status.examType, deck, setting.choiceOptionsCount);
    turn.value = { step: "asked", question: asked };
    // When the word is what is asked, the meaning is read instead, since the voice would give the
    // answer away.
    if (asked.mode === 2) void voice.sayChinese(asked.meaning);
    else void voice.sayWord({ ...card, word: asked.word });
  }

  async function answer(isRight: boolean, pauseMs: number) {
    if (turn.value.step !== "asked") return;
    const fight = battle.value!;
    const { question: asked } = turn.value;
    const { card } = asked;
    // Must be read before answerCard, which may put the next monster in this one's place.
    const { monster: enemy } = monsterOf(fight);
    // The last tick can be a second old, and the combo is judged by the moment of the answer.
    now.value = Date.now();
    const { damage: taken, beaten, counts } = answerCard(fight, card, isRight, now.value);
    const hit = isRight ? { monster: enemy, damage: taken, falls: beaten !== undefined } : undefined;
    // Leaving "asked" before any wait makes a second tap on an answer do nothing.
    turn.value = { step: "answered", question: asked, blow: hit };
    // A book word missed once comes back into the hand, but its later answers have `counts` false
    // and leave the study result alone.
    if (counts) commitWordReview({ wordId: card.id, star: isRight ? 3 : 1 });
    if (isRight && gamePreferences.vibration) triggerHapticFeedback();
    effect(beaten ? "defeated" : isRight ? "hit" : "miss");
    if (!isRight) void lasts(600).then((on) => on && effect("tap"));
    if (!fight.isOver) say(isRight ? "right" : "wrong");
    // Saved before the report, so that cards won find this run in the store; a battle that is over
    // is forgotten instead.
    winnings.save(fight);
    const mine = run;
    if (beaten) void winnings.report(beaten);
    if (!(await lasts(pauseMs, mine))) return;
    if (hit) turn.value = { step: "hit", blow: hit };
    // The watch on handSize passes over an open question, so a size that changed meanwhile is
    // caught up with here.
    fitHand(fight, handSize.value);
    if (hit && !(await lasts(hitMs, mine))) return;
    // A right answer gets here after pauseMs and another 1000 ms, a wrong one after pauseMs alone.
    turn.value = { step: fight.isOver ? "over" : "choosing" };
    if (fight.isOver) await handIn();
  }

  // The chain burns down while nobody answers.
  const now = ref(Date.now());
  // Each tick lets `damage` fall back to that of a combo of 1 once comboUntil has passed, though
  // nothing else happens.
  const ticking = setInterval(() => (now.value = Date.now()), 1000);
  onScopeDispose(() => clearInterval(ticking));
  const damage = computed(() => (battle.value ? damageAt(battle.value, now.value) : 1));

  /** Answers that are still on their way when it ends; nothing is called stored that isn't. */
  const unsent = ref(0);
  async function handIn() {
    // Counted before sending, to show what is under way, and again afterwards, to show what is
    // left.
    unsent.value = unsentAnswers();
    await sendAnswers();
    unsent.value = unsentAnswers();
  }

  useExitGuard("battle", () => battle.value !== undefined && !battle.value.isOver);

  return reactive({
    source,
    battle,
    pending,
    failure,
    isUnplayable,
    open,
    winCards: winnings.winCards,
    begin,
    again,
    goOn,
    chooseMode,
    restart,
    handSize,
    lives: termsOf(source).lives,
    monster,
    blow,
    speech,
    damage,
    isShown,
    greet: () => say("tapped"),
    canUse: computed(() => turn.value.step === "choosing"),
    flying,
    question,
    use,
    answer,
    voice,
    isEnded: computed(() => turn.value.step === "over"),
    unsent,
    bubble: () => effect("tap"),
  });
}
