import type { BattleMonster } from "@velmo/protocol";
import { computed, onScopeDispose, reactive, ref, watch } from "vue";
import { useAppSettingStore } from "../../../core/appSetting";
import { listMyCards } from "../../../core/calls/cards";
import { getBattleWords } from "../../../core/calls/games";
import { commitWordReview, sendAnswers, unsentAnswers } from "../../../core/scoreSubmitQueue";
import { accountNumber } from "../../../core/session";
import { reportVictory } from "../../../core/victories";
import { confirmDialog, showToast } from "../../../platform/dialogs";
import { ownDrawing } from "../../../platform/drawings";
import { triggerHapticFeedback } from "../../../platform/haptics";
import { createMusic } from "../../../platform/music";
import { onHide, onShow, pageQuery } from "../../../platform/pages/hooks";
import { createShortSound, prepareSounds, type SoundName } from "../../../platform/sounds";
import { viewport } from "../../../platform/viewport";
import { handedWords } from "../../../study/handedWords";
import { useVoice } from "../../../study/useVoice";
import { useExitGuard } from "../../../ui/exitGuard";
import { gamePreferences } from "../ground/preferences";
import { Unplayable, useGameLoad } from "../ground/useGameLoad";
import {
  answerCard,
  comboAt,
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
import { cardsWon, forgetBattle, keptBattle, newRunId, rewardBattle, saveBattle, saveKey, type Run } from "./saves";

const flyMs = 500;
const hitMs = 1000;
const speechMs = 2500;
const loudness = { alone: 0.14, behindVoice: 0.035 };
const lines = {
  tapped: ["准备好了吗？选一张卡牌来挑战我吧！"],
  right: ["单词能量收到！", "好厉害，又掌握了一个词！", "继续保持，我准备好接招啦！"],
  wrong: ["再看一眼这个单词，我们继续！", "别着急，下张卡会更顺利。", "记住这个词，下次就能答对啦！"],
};

type Found = { cards: BattleCard[]; monster: BattleMonster[] };
async function wordCards(wordIds: readonly number[]): Promise<Found> {
  const { list, monster } = await getBattleWords({ wordIds: wordIds.join("|") });
  return { cards: list.map((card) => ({ ...card, image: anyCardPicture() })), monster };
}
async function ownCards(): Promise<Found> {
  const { page, monster } = await listMyCards({ pageSize: 5000 });
  return { cards: page.list.map(({ id, title, trans, image }) => ({ id, title, trans, image })), monster };
}

export function useBattle() {
  const setting = useAppSettingStore();
  const query = pageQuery<{ fromType?: string; wordIds?: string; wordsKey?: string }>();
  const source: BattleSource = query.fromType === "2" ? 2 : 1;
  const wordIds = handedWords(query);
  const key = saveKey(accountNumber(), source, wordIds);
  const handSize = computed(() => (Math.min(viewport.width, viewport.height) >= 600 ? 5 : 3));

  const battle = ref<Battle>();
  const pending = ref<{ battle: Battle; run: Run }>();
  const winCards = ref(0);
  let runId = "";
  /** Counts the battles: what was on its way when one ended belongs to none any more. */
  let run = 0;
  onScopeDispose(() => run++);
  /** False when the battle has ended, or another has begun, meanwhile. */
  async function lasts(ms: number, mine = run) {
    await new Promise((resolve) => setTimeout(resolve, ms));
    return mine === run;
  }

  const {
    reply: found,
    failure,
    isUnplayable,
    open,
  } = useGameLoad(
    async () => {
      const { cards, monster } = await (source === 2 ? wordCards(wordIds) : ownCards());
      if (!cards.length || !monster.length) throw new Unplayable("当前没有可用于战斗的卡牌或怪兽");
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
    for (const { image } of monsters) await ownDrawing(image).catch(() => undefined); // the arena tries again
  }

  function start(next: Battle, mine: Run = { runId: newRunId(), winCards: 0 }) {
    run++;
    pending.value = undefined;
    question.value = undefined;
    flying.value = 0;
    blow.value = undefined;
    canUse.value = true;
    runId = mine.runId;
    winCards.value = mine.winCards;
    fitHand(next, handSize.value);
    battle.value = next;
    shownMonster.value = monsterOf(next).monster;
  }
  function begin() {
    forgetBattle(key);
    const { cards, monsters } = found.value!;
    start(newBattle(source, monsters, cards, handSize.value));
  }
  /** On a narrower window the last cards go back to the reserve; an open question is answered first. */
  watch(handSize, (size) => battle.value && !question.value && fitHand(battle.value, size));
  const goOn = () => start(pending.value!.battle, pending.value!.run);
  function chooseMode(mode: number) {
    battle.value!.status.examType = mode;
    save();
  }
  async function restart() {
    if (await confirmDialog({ title: "提示", text: "确认要重新开始？🔨" })) begin();
  }

  function save() {
    const fight = battle.value!;
    if (fight.isOver) return forgetBattle(key);
    winCards.value = Math.max(winCards.value, cardsWon(key, runId));
    if (!saveBattle(key, fight, { runId, winCards: winCards.value })) showToast("进度未保存，请检查本机存储");
  }

  /* What the arena shows. The beaten monster falls before the next one comes. */
  const shownMonster = ref(0);
  const blow = ref<{ damage: number; falls: boolean }>();
  const speech = ref("");
  let speaking: ReturnType<typeof setTimeout> | undefined;
  function say(kind: keyof typeof lines) {
    clearTimeout(speaking);
    speech.value = lines[kind][Math.floor(Math.random() * lines[kind].length)]!;
    speaking = setTimeout(() => (speech.value = ""), speechMs);
  }
  const monster = computed(() => battle.value?.monsters.find((one) => one.monster === shownMonster.value));

  // The chain burns down while nobody answers.
  const now = ref(Date.now());
  const ticking = setInterval(() => (now.value = Date.now()), 1000);
  onScopeDispose(() => clearInterval(ticking));
  const damage = computed(() => (battle.value ? damageAt(battle.value, now.value) : 1));
  const combo = computed(() => (battle.value ? comboAt(battle.value, now.value) : 1));

  /* Sounds. Words are read also where effects are off. */
  const effects = createShortSound();
  prepareSounds("card", "hit", "miss", "defeated", "tap");
  const effect = (name: SoundName) => isShown.value && gamePreferences.sfx && effects.play(name);
  watch(
    () => gamePreferences.sfx,
    (on) => on || effects.stop(),
  );
  const voice = useVoice();
  const music = createMusic(loudness.alone);
  const isShown = ref(false);
  onShow(() => (isShown.value = true));
  onHide(() => {
    isShown.value = false;
    effects.stop();
  });
  watch(
    () => isShown.value && gamePreferences.music && battle.value !== undefined,
    (on) => (on ? music.play() : music.pause()),
  );
  watch(voice.playing, (on) => music.setVolume(on ? loudness.behindVoice : loudness.alone));

  const canUse = ref(false);
  const flying = ref(0);
  const question = ref<BattleQuestion>();
  /** What was answered: whether it was right. */
  const answered = ref<boolean>();

  async function use(card: BattleCard) {
    if (!canUse.value) return showToast("当前攻击未结束 wait plz");
    canUse.value = false;
    flying.value = card.id;
    effect("card");
    if (!(await lasts(flyMs))) return;
    const fight = battle.value!;
    answered.value = undefined;
    question.value = questionOf(card, fight.status.examType, fight.deck, setting.choiceOptionsCount);
    if (question.value.mode === 2) void voice.sayChinese(question.value.meaning);
    else void voice.sayWord({ ...card, word: question.value.word });
  }

  async function answer(isRight: boolean, pauseMs: number) {
    if (!question.value || answered.value !== undefined) return;
    answered.value = isRight;
    now.value = Date.now();
    const fight = battle.value!;
    const { card } = question.value;
    const { damage: taken, beaten, counts } = answerCard(fight, card, isRight, now.value);
    if (counts) commitWordReview({ wordId: card.id, star: isRight ? 3 : 1 });
    if (isRight) {
      blow.value = { damage: taken, falls: beaten !== undefined };
      if (gamePreferences.vibration) triggerHapticFeedback();
    }
    effect(beaten ? "defeated" : isRight ? "hit" : "miss");
    if (!isRight) void lasts(600).then((on) => on && effect("tap"));
    if (!fight.isOver) say(isRight ? "right" : "wrong");
    save();
    const mine = run;
    if (beaten) void report(beaten);
    if (!(await lasts(pauseMs, mine))) return;
    question.value = undefined;
    flying.value = 0;
    fitHand(fight, handSize.value);
    if (isRight && !(await lasts(hitMs, mine))) return;
    blow.value = undefined;
    shownMonster.value = monsterOf(fight).monster;
    canUse.value = !fight.isOver;
    if (fight.isOver) await end();
  }

  async function report(beaten: { monster: number; killTimes: number }) {
    const mine = runId;
    const isKnown = await reportVictory(beaten, (cards) => {
      if (!(cards > 0)) return;
      rewardBattle(key, mine, cards);
      if (mine !== runId) return;
      winCards.value += cards;
      if (isShown.value) showToast(`赢了${cards}张新卡！`);
    });
    if (!isKnown && isShown.value) showToast("奖励结算未确认，请稍后查看卡牌");
  }

  const isEnded = ref(false);
  watch(battle, () => (isEnded.value = false));
  /** Answers that are still on their way when it ends; nothing is called stored that isn't. */
  const unsent = ref(0);
  async function end() {
    isEnded.value = true;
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
    winCards,
    begin,
    goOn,
    chooseMode,
    restart,
    handSize,
    lives: termsOf(source).lives,
    monster,
    blow,
    speech,
    damage,
    combo,
    isShown,
    greet: () => say("tapped"),
    canUse,
    flying,
    question,
    answered,
    use,
    answer,
    voice,
    isEnded,
    unsent,
    bubble: () => effect("tap"),
  });
}
