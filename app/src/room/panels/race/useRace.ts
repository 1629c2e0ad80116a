import type { Body, RaceState, RaceSummary } from "@velmo/protocol";
import { computed, onScopeDispose, ref, shallowRef, watch } from "vue";
import { sentenceOf } from "../../../core/mistakes";
import { roomEvents } from "../../events";
import { requestHost } from "../../host";
import { refreshRoom, roomState } from "../../state";
import { formatRaceDuration, gameName } from "./races";

/** With its meaning, once she has found it. */
export type MissedWord = { word: string; meaning: string };
export type RaceScreen = "list" | "create" | "state";

const listMs = 6500;
const raceMs = 1600;
const tickMs = 300;
/** So soon after a right one it takes none either: the app holds a quick child's answer back until then. */
const readingMs = 300;
const sleep = (ms: number) => new Promise((done) => setTimeout(done, ms));

const isOver = ({ status }: RaceState) => status === "finished" || status === "cancelled";

/**
 * The race's page: which screen, what the server has said last, and asking it again. What comes too late, for another
 * screen or learner, is dropped.
 */
export function useRace(close: () => void) {
  const account = roomState.account ?? "";
  const screen = ref<RaceScreen>("list");
  const races = shallowRef<RaceSummary[]>();
  const race = shallowRef<RaceState>();
  const notice = ref("");
  const isBusy = ref(false);
  /** She has just hit: the arena flashes. */
  const isHit = ref(false);
  const isPaused = ref(false);
  /** Each that she took for another in this race; a reload forgets them. */
  const missed = ref<MissedWord[]>([]);
  const title = computed(() =>
    screen.value === "list" ? "一起打游戏" : screen.value === "create" ? "发起比赛" : gameName(race.value?.game),
  );

  /** Counts up with every screen and every action: what was asked before is too old. */
  let generation = 0;
  let isAsking = false;
  let nextPoll: ReturnType<typeof setTimeout> | undefined;
  const timers = new Set<ReturnType<typeof setTimeout>>();
  function soon(run: () => void, ms: number) {
    const timer = setTimeout(() => {
      timers.delete(timer);
      run();
    }, ms);
    timers.add(timer);
    return timer;
  }

  /** The server's clock, as far as this phone can know it. */
  const passed = ref(0);
  let arrived = 0;
  let wasTimeUp = false;
  const serverTime = computed(() => (race.value?.serverNow ?? 0) + passed.value);
  const clock = setInterval(tick, tickMs);
  function tick() {
    const state = race.value;
    if (state?.status !== "running") return;
    passed.value = Date.now() - arrived;
    const begins = state.joined && !state.finished && !state.current && serverTime.value >= state.startAt!;
    // The end is asked for once; should that get lost, the next question comes soon.
    if (begins || (isTimeUp.value && !wasTimeUp)) void poll();
    wasTimeUp = isTimeUp.value;
  }
  const isTimeUp = computed(() => race.value?.status === "running" && serverTime.value >= race.value.expiresAt);
  const clockText = computed(() => {
    const state = race.value;
    if (state?.status !== "running" || !state.joined) return "";
    if (isTimeUp.value) return "时间到，正在结算…";
    const wait = state.startAt! - serverTime.value;
    if (wait > 0) return `倒计时 ${Math.ceil(wait / 1000)} 秒`;
    return `剩余 ${formatRaceDuration(state.expiresAt - serverTime.value)}`;
  });

  let settled = "";
  function take(state: RaceState) {
    const before = race.value;
    if (before?.turn !== state.turn || before.status !== state.status) notice.value = "";
    race.value = state;
    arrived = Date.now();
    passed.value = 0;
    // Coins have moved.
    const outcome = `${state.status} ${state.winnerName}`;
    if ((state.winnerName || isOver(state)) && outcome !== settled) void refreshRoom();
    settled = outcome;
  }

  let isLeft = false;
  function schedule(ms = screen.value === "list" ? listMs : raceMs) {
    clearTimeout(nextPoll);
    if (isLeft || document.hidden || screen.value === "create") return;
    if (screen.value === "state" && (!race.value || isOver(race.value))) return;
    nextPoll = soon(() => void poll(), ms);
  }
  async function poll() {
    if (isAsking || isBusy.value || document.hidden) return;
    const mine = generation;
    const isCurrent = () => mine === generation && roomState.account === account;
    isAsking = true;
    try {
      if (screen.value === "list") {
        const reply = await requestHost("race-list");
        if (isCurrent()) races.value = reply.races;
      } else if (race.value) {
        const state = await requestHost("race-state", { raceId: race.value.id });
        if (isCurrent()) take(state);
      }
    } catch (error) {
      if (isCurrent()) notice.value = sentenceOf(error, "同步比赛失败");
    } finally {
      isAsking = false;
      schedule(mine === generation ? undefined : 80);
    }
  }

  function show(next: RaceScreen, state?: RaceState) {
    generation++;
    screen.value = next;
    isBusy.value = false;
    isPaused.value = false;
    notice.value = "";
    if (race.value?.id !== state?.id) missed.value = [];
    race.value = undefined;
    settled = "";
    if (state) take(state);
    schedule(80);
  }

  /** One thing at a time; a poll that is under way knows nothing of it and is dropped. */
  async function act(ask: () => Promise<RaceState>) {
    if (isBusy.value) return undefined;
    const mine = ++generation;
    isBusy.value = true;
    notice.value = "";
    try {
      const state = await ask();
      if (mine !== generation || roomState.account !== account) return undefined;
      take(state);
      return state;
    } catch (error) {
      if (mine === generation) notice.value = sentenceOf(error, "连接中断，请重试");
      return undefined;
    } finally {
      if (mine === generation) {
        isBusy.value = false;
        schedule();
      }
    }
  }
  const step = (action: "race-join" | "race-start" | "race-cancel") =>
    act(async () => {
      const state = await requestHost(action, { raceId: race.value!.id, account });
      void refreshRoom();
      return state;
    });

  let readsUntil = 0;
  async function answer(choiceId: string, wordId?: string) {
    const { id: raceId, turn, game, current } = race.value!;
    const word = current?.board?.find(({ id }) => id === wordId)?.word ?? current?.word ?? "";
    const meaning = current?.options.find(({ id }) => id === choiceId)?.text ?? "";
    const mine = generation + 1;
    let isRight: boolean | undefined;
    await act(async () => {
      const early = readsUntil - Date.now();
      if (early > 0) await sleep(early);
      const body: Body<"/kq/seed/zolu/race-answer"> = { turn, choiceId, raceId, account, ...(wordId && { wordId }) };
      const { acceptedAnswer, ...state } = await requestHost("race-answer", body);
      isRight = acceptedAnswer;
      if (isRight) readsUntil = Date.now() + readingMs;
      return state;
    });
    if (isRight === undefined || mine !== generation) return isRight;
    const known = missed.value.find((one) => one.word === word);
    if (isRight && known) known.meaning = meaning;
    if (!isRight && !known) missed.value.push({ word, meaning: "" });
    notice.value = !isRight ? "再试一次，看看其他释义。" : game === "match" ? "配对成功！" : "击中啦！";
    const flag = isRight ? isHit : isPaused;
    flag.value = true;
    // The server takes no answer until then; each miss on a board makes it longer.
    const { answersFrom = 0, serverNow } = race.value!;
    soon(() => (flag.value = false), isRight ? 420 : Math.max(0, answersFrom - serverNow));
    return isRight;
  }

  const back = () => (screen.value === "list" ? close() : show("list"));
  const stops = [
    roomEvents.on("zolu-race-back", back),
    roomEvents.on("zolu-wallet", () => roomState.account !== account && close()),
  ];
  const onVisibility = () => (document.hidden ? clearTimeout(nextPoll) : void poll());
  document.addEventListener("visibilitychange", onVisibility);
  // A short word about an answer makes way for the next one.
  watch(notice, (text) => {
    if (text) soon(() => notice.value === text && (notice.value = ""), 3300);
  });
  onScopeDispose(() => {
    isLeft = true;
    generation++;
    clearInterval(clock);
    for (const timer of timers) clearTimeout(timer);
    for (const stop of stops) stop();
    document.removeEventListener("visibilitychange", onVisibility);
  });

  return {
    account, screen, races, race, notice, isBusy, isHit, isPaused, missed, title,
    isTimeUp, serverTime, clockText, show, poll, act, step, answer, back,
  }; // prettier-ignore
}
export type Race = ReturnType<typeof useRace>;
