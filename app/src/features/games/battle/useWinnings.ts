/*
 * Counts the cards won by the current run, on the page and in the store, and saves or forgets the
 * battle with them. `begin` sets the run that `save` and `report` then use.
 */
import { ref, type Ref } from "vue";
import { reportVictory } from "../../../core/victories";
import { showToast } from "../../../platform/dialogs";
import type { Battle, Blow } from "./battle";
import { cardsWon, forgetBattle, newRunId, rewardBattle, saveBattle, type Run } from "./saves";

/** The cards that a battle wins. They come from the server, perhaps when another one has begun, and are kept with it. */
export function useWinnings(key: string, isShown: Readonly<Ref<boolean>>) {
  const winCards = ref(0);
  let runId = "";

  function begin(run: Run = { runId: newRunId(), winCards: 0 }) {
    runId = run.runId;
    winCards.value = run.winCards;
  }
  function save(battle: Battle) {
    if (battle.isOver) return forgetBattle(key);
    // The store may know of more: with 2 here and 5 there, 5 is saved, and no reward is
    // overwritten.
    winCards.value = Math.max(winCards.value, cardsWon(key, runId));
    if (!saveBattle(key, battle, { runId, winCards: winCards.value })) showToast("进度未保存，请检查本机存储");
  }
  async function report(beaten: NonNullable<Blow["beaten"]>) {
    const mine = runId;
    const isKnown = await reportVictory(beaten, (cards) => {
      if (!(cards > 0)) return;
      // Booked under the run that earned it, even if another is now shown; only the counter below
      // needs the current one.
      rewardBattle(key, mine, cards);
      if (mine !== runId) return;
      winCards.value += cards;
      if (isShown.value) showToast(`赢了${cards}张新卡！`);
    });
    if (!isKnown && isShown.value) showToast("奖励结算未确认，请稍后查看卡牌");
  }
  return { winCards, begin, save, report };
}
