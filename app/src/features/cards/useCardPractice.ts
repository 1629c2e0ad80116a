/*
 * Leads through cards to spell, from a run kept before a reload or from the card ids in the page's
 * query. A right word hands in its score and starts a timer that calls next; after the last card,
 * ended is set and the recorder takes over with the report. Cards and place are kept under the
 * page's key as they change, and forgotten on unload. The one timer in move must be stopped
 * whenever the page is left or the card changes.
 */
import type { PictureCard } from "@velmo/protocol";
import { computed, reactive, ref, shallowRef, watch, watchEffect } from "vue";
import { listMyCards } from "../../core/calls/cards";
import { commitCard } from "../../core/scoreSubmitQueue";
import { links } from "../../core/links";
import { useLoad } from "../../core/useLoad";
import { isInterrupted } from "../../platform/modals";
import { onHide, onShow, onUnload, usePage } from "../../platform/pages/hooks";
import { navigateBack, preparePage } from "../../platform/pages/stack";
import { useExitGuard } from "../../ui/exitGuard";
import { forgetRun, keepRun, keptRun, useWordTestRecorder } from "../practice";
import { useCardVoice } from "./useCardVoice";

type AskedCard = PictureCard & { word: string };
const stages = ["默写"];
/** So long a right word stays before the next card comes. */
const gladMs = 2000;

/** Cards to spell, one after the other. */
export function useCardPractice() {
  const { key, query } = usePage();
  const voice = useCardVoice();
  const cards = shallowRef<AskedCard[]>([]);
  const place = ref(0);
  const isRight = ref(false);
  const ended = ref(false);
  const isShown = ref(false);
  const card = computed(() => cards.value[place.value]);

  const recorder = useWordTestRecorder({
    title: "卡片拼写测试",
    word: () => card.value,
    stage: () => stages[0]!,
    stages: () => stages,
    ended: () => ended.value,
  });

  const { state, refusal, load } = useLoad(async () => {
    const kept = keptRun<object, AskedCard>(key); // after a reload
    if (kept && recorder.resume(kept.reportId)) {
      cards.value = kept.words;
      place.value = kept.place;
      return;
    }
    const options = recorder.configure(query);
    if (!options?.cardIds) return;
    const { page } = await listMyCards({ cardIds: options.cardIds.split(","), pageSize: 5000 });
    // Where the run starts in the list. An id that isn't found gives -1, which becomes 0 below, so
    // nothing is cut off; with 7, 8, 9 and cardId 8, only 8 and 9 are prepared.
    const start = page.list.findIndex(({ id }) => id === Number(options.cardId));
    cards.value = recorder.prepare(page.list.slice(Math.max(0, start)).map((one) => ({ ...one, word: one.title })));
  });
  async function open() {
    await load();
    void preparePage(links.practiceReport()); // the run may end without a network
    await voice.sayTitle(card.value?.name);
  }
  watchEffect(() => {
    // This runs once before anything is loaded; without the check an empty run would overwrite the
    // kept one.
    if (!card.value) return;
    const run = { query, words: cards.value, place: place.value, note: {}, answered: [] };
    keepRun({ ...run, visit: key, reportId: recorder.reportId() });
  });

  let move: ReturnType<typeof setTimeout> | undefined;
  const stay = () => clearTimeout(move);
  const isActive = computed(() => isShown.value && !isInterrupted());
  // Only stops the timer. It isn't started again when she comes back, so the next card then waits
  // for a call of next.
  watch(isActive, (active) => active || stay()); // she looks a word up

  async function next() {
    stay();
    voice.stop();
    // Called once more after the end, this asks for the report again, and leaves the page if it
    // doesn't open.
    if (ended.value) {
      if (!(await recorder.open())) navigateBack();
    } else if (place.value + 1 < cards.value.length) {
      place.value++;
      isRight.value = false;
      await voice.present(card.value!.name);
    } else ended.value = true; // which opens the report
  }
  function right(score: number) {
    commitCard({ id: card.value!.id, score });
    isRight.value = true;
    // A second call must not leave two timers running, or the later one would skip a card.
    stay();
    move = setTimeout(next, gladMs);
  }

  const hintRequest = ref(0);
  async function hint() {
    recorder.hint();
    hintRequest.value++;
    await voice.sayTitle(card.value!.name);
  }

  // Leaving is guarded only during a run: not before cards are there, and not after the end.
  useExitGuard("practice", () => cards.value.length > 0 && !ended.value);
  onShow(() => (isShown.value = true));
  onHide(() => {
    isShown.value = false;
    stay();
  });
  onUnload(() => {
    stay();
    forgetRun(key);
  });
  void open();

  return reactive({
    state,
    refusal,
    load: open,
    cards,
    card,
    place,
    isRight,
    ended,
    isActive,
    voice,
    attempt: recorder.attempt,
    right,
    next,
    hintRequest,
    hint,
  });
}
