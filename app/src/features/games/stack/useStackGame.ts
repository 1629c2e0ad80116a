/*
 * Runs the tile game on a page: cuts the loaded words into groups, lays a board for each and takes
 * tiles until all are cleared or the tray is full. `start` and `playNext` go through `playGroup`
 * to `lay`, while `restart` calls `lay` for the same group. `take` lets the rules change board and
 * tray, then waits while a set leaves or a loss sinks in. Each wait remembers the number in
 * `deals` and gives up once it has changed.
 */
import { computed, nextTick, reactive, ref, shallowRef, triggerRef, watch, type Ref } from "vue";
import { useAppSettingStore } from "../../../core/appSetting";
import { confirmDialog, showToast } from "../../../platform/dialogs";
import { onResize, onShow, onUnload, pageQuery } from "../../../platform/pages/hooks";
import { viewport } from "../../../platform/viewport";
import { useExitGuard } from "../../../ui/exitGuard";
import { openWordList } from "../../words";
import { pitchOfChain } from "../shared/gameSounds";
import { briefMeaning, toldApart, type GameWord } from "../shared/gameWords";
import { useGamePage } from "../shared/useGamePage";
import { useGameWords } from "../shared/useGameWords";
import {
  difficulties,
  findTrayTriple,
  layBoard,
  takeTile,
  tileCount,
  tileSide,
  traySize,
  type BoardTile,
  type Difficulty,
  type TileFace,
} from "./stackGame";

/** A new word is looked at; one that she has met in this game leaves sooner. */
const clearMs = { new: 1800, known: 700 };
const loseMs = 200;
const sleep = (ms: number) => new Promise((resolve) => setTimeout(resolve, ms));

/** `area` is where the tiles lie. */
export function useStackGame(area: Readonly<Ref<HTMLElement | null>>) {
  const setting = useAppSettingStore();
  const { sounds, tracker, voice } = useGamePage("Cilegeci");

  const { words, state, failure, canRetry, open } = useGameWords(pageQuery(), () => setting.isSimpleTrans);
  /** Where in the list the next group begins. */
  let next = 0;
  const difficulty = ref<Difficulty>(difficulties[0]);
  const faces = ref<TileFace[]>([]);
  const phase = ref<"menu" | "playing" | "won" | "lost">("menu");
  // Shallow: every take compares many tiles.
  const board = shallowRef<BoardTile[]>([]);
  /** All tiles of the deal: a taken one keeps its place unseen, for the browser would lay out the others anew. */
  const heap = shallowRef<readonly BoardTile[]>([]);
  const tray = ref<TileFace[]>([]);
  // Each word once, kept from group to group.
  const collected = ref<(TileFace & { id: number })[]>([]);
  // The words cleared on this board; their number sets the pitch of the next set.
  const cleared = ref(new Set<number>());
  const shownFace = ref<TileFace>();
  const isBusy = ref(false);
  /** Counts the deals: what was on its way when a board went belongs to none any more. */
  const deals = ref(0);
  // Leaving the page outdates the waits that are still running.
  onUnload(() => void deals.value++);

  // An estimate until the area can be measured: a viewport of 375 by 667 gives 339 by 367.
  const size = ref({ width: Math.min(920, viewport.width - 36), height: Math.max(180, viewport.height - 300) });
  /** The room that the tiles were laid out for. */
  const layout = ref(size.value);
  const side = ref(80);
  async function measure() {
    await nextTick();
    const { clientWidth: width = 0, clientHeight: height = 0 } = area.value ?? {};
    // An area that is missing or hidden measures 0. The old size stays then, or the scale would
    // fall to 0.
    if (width > 0 && height > 0) size.value = { width, height };
  }
  onResize(measure);
  onShow(measure); // the phone may have been turned on another page

  function faceOf(found: GameWord, short: string): TileFace {
    const { id, word, meaning: explain, image, audio, ukAudio, uk, us, splitWord } = found;
    // The chosen accent goes into both sound fields, so it makes no difference which of them is
    // read.
    const sound = setting.isIpaUS ? audio : ukAudio;
    return {
      wordId: id,
      word,
      explain,
      short,
      wordExplain: JSON.stringify([explain]),
      image,
      audio: sound,
      ukAudio: sound,
      uk: setting.isIpaUS ? us : uk,
      splitWord,
      op: true,
      showBlue: false,
    };
  }

  async function playGroup() {
    const group = words.value!.slice(next, next + difficulty.value.groupSize);
    // Moved on at once, so a restart doesn't touch it: 12 words in groups of 5 make 5, 5 and 2.
    next += group.length;
    const short = toldApart(group.map(({ word, meaning }) => ({ word, meaning: briefMeaning(meaning) })));
    faces.value = group.map((word, place) => faceOf(word, short[place]!));
    tracker.restart();
    sounds.stop();
    board.value = [];
    heap.value = [];
    tray.value = [];
    phase.value = "playing";
    // The phase is set before this, so that the area is measured as it stands during play.
    await measure();
    lay();
  }
  function lay() {
    deals.value++;
    // Needed here, because a `take` that finds itself outdated returns without resetting it.
    isBusy.value = false;
    cleared.value = new Set();
    tray.value = [];
    // Kept as it is for this deal, while `size` follows the screen; `scale` is the ratio of the
    // two.
    layout.value = size.value;
    side.value = tileSide(size.value, viewport.isTablet ? 100 : 80);
    const deal = { faces: faces.value, difficulty: difficulty.value, size: size.value, side: side.value };
    board.value = layBoard(deal).board;
    // A new array with the same tiles: takeTile removes from `board` alone, while its marks on a
    // tile show in both.
    heap.value = [...board.value];
    phase.value = "playing";
    sounds.play("deal");
  }

  const isReady = () => {
    if (words.value?.length) return true;
    showToast("单词准备中，请稍候");
    return false;
  };
  async function start(chosen: Difficulty) {
    if (!isReady()) return;
    // Past the last group a new start begins the list again, whereas `playNext` goes back to the
    // menu.
    if (next >= words.value!.length) next = 0;
    difficulty.value = chosen;
    await playGroup();
  }
  async function playNext() {
    if (!isReady()) return;
    if (next < words.value!.length) return playGroup();
    showToast("🍄已全部完成");
    phase.value = "menu";
  }
  async function restart() {
    const wanted = await confirmDialog({ title: "重来一次", text: "确定要重新开始当前这一组吗？", confirm: "重来" });
    if (!wanted) return;
    sounds.stop();
    lay();
  }

  /** One tile after the other: while a set leaves the tray, the board waits. */
  async function take(tile: BoardTile) {
    // takeTile stands last because it changes board and tray: it may run only when the other
    // checks have passed.
    if (phase.value !== "playing" || isBusy.value || !takeTile(board.value, tray.value, tile)) return;
    // The tiles and the array were changed in place, which a shallow ref doesn't notice by itself.
    triggerRef(board);
    triggerRef(heap);
    sounds.play("select");
    const triple = findTrayTriple(tray.value);
    // The usual case ends here. A seventh tile that completes a set doesn't lose, as the set
    // leaves and 4 remain.
    if (!triple && tray.value.length < traySize) return;
    isBusy.value = true;
    const mine = deals.value;
    if (triple) await clear(triple, mine);
    else await sleep(loseMs);
    // Another deal may have begun during the wait; its phase and `isBusy` must not be touched.
    if (mine !== deals.value) return;
    if (!triple) end("lost");
    else if (!board.value.length && !tray.value.length) end("won");
    isBusy.value = false;
  }

  async function clear(triple: TileFace[], mine: number) {
    for (const face of triple) face.showBlue = true;
    sounds.play("matchCelebrate", pitchOfChain(cleared.value.size + 1));
    // A copy without the mark, so that the collected word isn't shown as leaving.
    const face = { ...triple[0]!, showBlue: false, id: triple[0]!.wordId };
    // Settled before the wait, whose length depends on it.
    const isNew = !collected.value.some(({ wordId }) => wordId === face.wordId);
    await sleep(isNew ? clearMs.new : clearMs.known);
    if (mine !== deals.value) return;
    // Removes exactly these three, for the tray may hold further tiles of the same word.
    tray.value = tray.value.filter((one) => !triple.includes(one));
    cleared.value.add(face.wordId);
    // A word met before is only spoken, neither collected again nor shown.
    if (!isNew) return void say(face);
    collected.value.push(face);
    show(face);
  }
  function end(how: "won" | "lost") {
    phase.value = how;
    if (how === "won") tracker.finish();
    sounds.play(how === "won" ? "win" : "lose");
  }

  const say = (face: TileFace) => voice.sayWord(face);
  function show(face: TileFace) {
    shownFace.value = face;
    void say(face);
  }
  function openCollected() {
    sounds.play("collect");
    openWordList(collected.value);
  }

  /** Part of a board is cleared: then leaving loses it. */
  const hasBegun = () => phase.value === "playing" && board.value.length < total.value;
  // The guard gets the function itself. It reads `total`, declared below, so it can't be called
  // before that line has run.
  useExitGuard("battle", hasBegun);

  // 30, 60 or 75 tiles. `share` counts only those gone from the tray: of 30, with 20 on the board
  // and 4 in the tray, it is 6 / 30.
  const total = computed(() => tileCount(difficulty.value));
  // The tiles stay where they are while the phone turns; they only grow or shrink together.
  const scale = computed(() =>
    Math.min(size.value.width / layout.value.width, size.value.height / layout.value.height),
  );
  // Another list begins with its first group.
  watch(words, () => (next = 0));

  return reactive({
    words,
    state,
    failure,
    canRetry,
    open,
    side,
    phase,
    difficulty,
    faces,
    board,
    heap,
    tray,
    cleared,
    collected,
    shownFace,
    isBusy,
    size,
    layout,
    scale,
    share: computed(() =>
      phase.value === "menu" ? 0 : (total.value - board.value.length - tray.value.length) / total.value,
    ),
    start,
    playNext,
    restart,
    take,
    show,
    say,
    openCollected,
    hint: () => sounds.play("hint"),
    input: tracker.input,
  });
}
