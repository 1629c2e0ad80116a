/*
 * Joins the solitaire rules to a page: loads the categories named in its query, deals once they
 * arrive, and turns taps into speech, sounds and messages. The rules change the one `game` ref in
 * place. Their outcomes pass through `answer`, which does what taps on cards and on categories
 * have in common; `tap` and `sort` then add their own toast for a mismatch.
 */
import { computed, reactive, ref, watch } from "vue";
import { getGameCategories } from "../../../core/calls/games";
import { confirmDialog, showToast } from "../../../platform/dialogs";
import { pageQuery } from "../../../platform/pages/hooks";
import { createShortSound } from "../../../platform/sounds";
import { plainText } from "../../../study/markup";
import { openWordList } from "../../words";
import { pitchOfChain } from "../shared/gameSounds";
import { Unplayable, useGameLoad } from "../shared/useGameLoad";
import { useGamePage } from "../shared/useGamePage";
import {
  dealSolitaire,
  drawCard,
  tapCard,
  tapEmptyColumn,
  tapFoundation,
  undoLast,
  type SolitaireGame,
  type SolitaireOutcome,
} from "./solitaire";

const stackedText = "叠放成功，可一起收集获得连击分";

export function useSolitaire() {
  const { tracker, voice } = useGamePage("Salitaire");
  const effects = createShortSound();
  // Without categories this is a game of empty piles, in which nothing can be drawn or tapped.
  const game = ref<SolitaireGame>(dealSolitaire([]));
  const feedback = ref("先点一张明牌，再点对应分类收集；同类明牌也可叠放。");
  // `isFresh` compares the feedback with this text, so no other message may be worded the same.
  const dealtText = "先点明牌，再选分类；同类卡牌可叠放后一起收集。";

  const categorys = (pageQuery().categorys ?? "").replaceAll("|", "&");
  const { reply: categories, failure } = useGameLoad(
    async () => {
      if (!categorys) throw new Unplayable("请先返回选择分类");
      // Dropped before the deal, so that category indexes count only those with words.
      const found = (await getGameCategories({ categorys })).categorys.filter(({ words }) => words.length);
      if (!found.length) throw new Unplayable("这些分类暂时没有可用卡牌");
      return found;
    },
    ({ message }) => message || "卡牌加载失败，请返回重试",
  );
  watch(categories, (found) => found && deal());

  function deal() {
    tracker.restart();
    game.value = dealSolitaire(categories.value!);
    feedback.value = dealtText;
  }
  async function restart() {
    if (await confirmDialog({ title: "重新开始？", text: "本局进度会重置并重新洗牌。" })) deal();
  }

  /** The voice of the word makes room for what came of the tap. */
  function sound(name: "tap" | "miss", count = 1) {
    voice.stop();
    effects.play(name, 1, pitchOfChain(count));
  }
  function answer(outcome: SolitaireOutcome) {
    // Needs its text here, since a blocked tap has no count and the next line leaves.
    if (outcome.type === "blocked") feedback.value = "只能移动同类的连续明牌";
    if (!("count" in outcome)) return;
    const { count } = outcome;
    sound(outcome.type === "wrong" ? "miss" : "tap", outcome.type === "wrong" ? 1 : count);
    if (outcome.type === "stacked") feedback.value = stackedText;
    if (outcome.type !== "collected") return;
    feedback.value = `已收集 ${count} 张卡牌`;
    if (game.value.won) {
      tracker.finish();
      showToast("恭喜！所有卡牌归类完成！");
    }
    // The points are worked out here as in tapFoundation, so both must change together: 3 cards
    // show +9.
    showToast(count > 1 ? `Combo! ${count}张, +${count ** 2}分` : "🥳正确 +1分");
  }

  const say = (word: string) => voice.sayWord({ word: plainText(word) });

  function tap(place?: { column: number; at: number }) {
    tracker.input();
    const card = place ? game.value.tableau[place.column]![place.at] : game.value.waste.at(-1);
    const outcome = tapCard(game.value, place);
    // Spoken before `answer`, which stops the voice again for a stacked or wrong tap but lets it
    // go on after a selection. The card exists, as tapCard ignores a tap on nothing.
    if (outcome.type !== "ignored" && outcome.type !== "blocked") void say(card!.word);
    answer(outcome);
    if (outcome.type === "wrong") showToast(`分类不匹配！扣除 ${outcome.count} 分`);
  }

  /** An empty column takes the cards without a sound. */
  function layDown(column: number) {
    // Without a selection, or on a column that has cards, the outcome is "ignored" and the text
    // stays.
    if (tapEmptyColumn(game.value, column).type === "stacked") feedback.value = stackedText;
  }

  function sort(category: number) {
    const { selection, foundations } = game.value;
    // With nothing selected, a tap on a filled category opens its words instead.
    if (selection) {
      const outcome = tapFoundation(game.value, category);
      answer(outcome);
      if (outcome.type === "wrong") showToast(`❎！扣除 ${outcome.count} 分`);
    } else if (foundations[category]!.length) review(category);
    else feedback.value = "先选择明牌，再点这个分类收集";
  }
  function review(category: number) {
    const words = game.value.foundations[category]!.map(({ word, trans }) => ({
      word,
      wordExplain: JSON.stringify([trans]),
    }));
    openWordList(words, { hideGoList: true });
  }
  function undo() {
    if (undoLast(game.value)) feedback.value = "已撤销上一步";
  }

  return reactive({
    game,
    categories,
    failure,
    feedback,
    /** Nothing has come of a tap yet. */
    isFresh: computed(() => feedback.value === dealtText),
    restart,
    draw: () => drawCard(game.value),
    tap,
    sort,
    undo,
    layDown,
    // Only the selection goes; the snapshot stays, so the last step can still be undone.
    cancel: () => void (game.value.selection = null),
  });
}
