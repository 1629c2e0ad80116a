import type { RaceState } from "@velmo/protocol";
import { afterEach, expect, test, vi } from "vitest";
import { effectScope, type EffectScope } from "vue";
import { herRoom, openTestRoom } from "../../testRoom";

let scope: EffectScope;
afterEach(() => {
  scope.stop();
  vi.useRealTimers();
});

/** Her race as the server has it; the test moves it on. */
async function race(more: Partial<RaceState> = {}) {
  const options = [{ id: "right", text: "苹果" }, { id: "wrong", text: "狗" }]; // prettier-ignore
  const state = {
    id: "r",
    status: "running",
    game: "monster",
    turn: 0,
    total: 5,
    joined: true,
    current: { stage: 1, word: "apple", options },
    winnerName: "",
    startAt: 0,
    expiresAt: Infinity,
    serverNow: 1000,
    players: [],
    ...more,
  } as unknown as RaceState;
  const room = await openTestRoom({
    room: () => herRoom(),
    "race-state": () => ({ ...state }),
    "race-answer": ({ choiceId }) => {
      const acceptedAnswer = choiceId === "right";
      if (acceptedAnswer) state.turn++;
      return { ...state, acceptedAnswer, answersFrom: state.serverNow + (acceptedAnswer ? 300 : 3000) };
    },
  });
  await room.refreshRoom();
  Object.assign(document, { hidden: false, addEventListener() {}, removeEventListener() {} });
  vi.useFakeTimers();
  const { useRace } = await import("./useRace");
  const close = vi.fn();
  scope = effectScope();
  const page = scope.run(() => useRace(close))!;
  page.show("state", { ...state });
  return { ...room, page, state, close };
}

test("a rival's move is seen within two seconds", async () => {
  const { page, state } = await race();
  await vi.advanceTimersByTimeAsync(500);
  state.players = [{ name: "Bob", progress: 3 } as RaceState["players"][number]];
  await vi.advanceTimersByTimeAsync(2000);
  expect(page.race.value!.players[0]!.progress).toBe(3);
});

test("a wrong answer lets her wait as long as the server does, and its word comes back in the end", async () => {
  const { page } = await race();
  await page.answer("wrong");
  expect([page.isPaused.value, page.notice.value]).toEqual([true, "再试一次，看看其他释义。"]);
  await vi.advanceTimersByTimeAsync(2900);
  expect(page.isPaused.value).toBe(true);
  await vi.advanceTimersByTimeAsync(100);
  expect(page.isPaused.value).toBe(false);
  await page.answer("right");
  expect([page.isPaused.value, page.race.value!.turn, page.notice.value]).toEqual([false, 1, "击中啦！"]);
  expect(page.missed.value).toEqual([{ word: "apple", meaning: "苹果" }]);
});

test("a quick child's next answer waits until the server takes it", async () => {
  const { page, state } = await race();
  await page.answer("right");
  const next = page.answer("right");
  await vi.advanceTimersByTimeAsync(200);
  expect([state.turn, page.isBusy.value]).toEqual([1, true]);
  await vi.advanceTimersByTimeAsync(100);
  expect([await next, state.turn]).toEqual([true, 2]);
});

test("the end is asked for once, also when no answer comes, and then her coins", async () => {
  const { page, state, asked, answers } = await race({ expiresAt: 2000 });
  const count = (action: string) => asked.filter((one) => one.action === action).length;
  await vi.advanceTimersByTimeAsync(500);
  const before = count("race-state");
  answers["race-state"] = () => {
    throw new Error("网络异常❌︎");
  };
  await vi.advanceTimersByTimeAsync(2000);
  expect([page.clockText.value, count("race-state") - before]).toEqual(["时间到，正在结算…", 1]);
  answers["race-state"] = () => ({ ...state, status: "finished" });
  await vi.advanceTimersByTimeAsync(2000);
  expect([page.race.value!.status, count("room")]).toEqual(["finished", 2]);
});

test("what comes for a screen that she has left is dropped, and another learner closes the page", async () => {
  const { page, answers, state, close, refreshRoom } = await race();
  let reply: (state: RaceState) => void;
  answers["race-state"] = () => new Promise((soon) => (reply = soon));
  await vi.advanceTimersByTimeAsync(2000);
  page.show("list");
  reply!({ ...state, turn: 4 });
  await vi.advanceTimersByTimeAsync(0);
  expect(page.race.value).toBeUndefined();
  answers.room = () => herRoom({ account: "bob" });
  await refreshRoom();
  expect(close).toHaveBeenCalled();
});
