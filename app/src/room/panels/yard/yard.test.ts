import { beforeEach, expect, test, vi } from "vitest";
import { Hitch } from "../../../platform/hitch";
import type { RoomNews } from "../../view";
import { createYard, type YardHouse } from "./yard";

const store = new Map<string, string>();
beforeEach(() => {
  store.clear();
  vi.stubGlobal("localStorage", {
    getItem: (name: string) => store.get(name) ?? null,
    setItem: (name: string, value: string) => void store.set(name, value),
  });
});

/** The yard of somebody who says yes to everything; he does what he is asked when `arrive` is called. */
function open(more: Partial<YardHouse> = {}) {
  const done: string[] = [];
  const note =
    (name: string) =>
    (...what: unknown[]): undefined =>
      void done.push([name, ...what].join(" "));
  let arrive: (how: "done" | "interrupted") => void = () => {};
  const yard = createYard({
    view: {
      perform(action) {
        note("does")(action.name);
        return new Promise((resolve) => (arrive = resolve));
      },
      look: async () => "done",
      pull: () => true,
    },
    account: () => "ann",
    level: () => 3,
    askYard: async () => [2],
    plant: async (plot) => [2, plot],
    async useItem(item, price) {
      note("pays")(item, price);
      return { used: true };
    },
    fishingResponse: () => "fish",
    coinPrompt: note("needs"),
    log: (_, item) => note("keeps")(item),
    refreshMedals() {},
    playVoice: note("says"),
    playWalkVoice: () => undefined,
    ask: async () => true,
    ...more,
  });
  yard.enter();
  done.length = 0;
  const tap = async (on: string, more: object = {}) => {
    yard.tap({ news: "tap", on, at: { x: 1, y: 0, z: 1 }, ...more } as Extract<RoomNews, { news: "tap" }>);
    await new Promise((resolve) => setTimeout(resolve, 4));
  };
  return { yard, done, tap, arrive: (how: "done" | "interrupted" = "done") => arrive(how) };
}

test("a tree is planted once, and where one stands nobody asks", async () => {
  const { yard, done, tap } = open();
  await vi.waitFor(() => expect(yard.state.trees).toEqual([2]));
  await tap("plot", { plot: 3 });
  expect(yard.state.trees).toEqual([2, 3]);
  expect(yard.state.says).toBe("种好啦！");
  await tap("plot", { plot: 3 });
  expect(done).toEqual(["keeps plant"]);
});

test("a visitor's trees wait on this phone, a learner's on the server", async () => {
  const visitor = open({ account: () => "" });
  await visitor.tap("plot", { plot: 1 });
  expect(open({ account: () => "" }).yard.state.trees).toEqual([1]);
  const learner = open();
  await vi.waitFor(() => expect(learner.yard.state.trees).toEqual([2]));
});

test("fishing is paid for, then he goes", async () => {
  const { yard, done, tap, arrive } = open();
  await tap("pond");
  expect(done).toEqual(["pays fishPond 2", "does fish", "says yard-fishGo"]);
  yard.hear({ news: "begins", name: "fish" });
  yard.hear({ news: "begins", name: "fishBite" });
  expect(done.slice(3)).toEqual(["says yard-fishBite"]);
  await tap("flowers");
  expect(done).toHaveLength(4);
  arrive();
  await vi.waitFor(() => expect(yard.isBusy.value).toBe(false));
});

test("a rod that is put away meanwhile catches nothing, and he says so", async () => {
  let response: "fish" | "equipRod" = "fish";
  const { yard, done, tap } = open({ fishingResponse: () => response });
  await tap("pond");
  yard.hear({ news: "rod", drawn: 0.2 });
  expect(done.at(-1)).toBe("says yard-fishGo");
  response = "equipRod";
  yard.hear({ news: "rod", drawn: 0.3 });
  yard.hear({ news: "begins", name: "pond" });
  expect(done.slice(-2)).toEqual(["does explore", "says yard-equipRod"]);
});

test("whoever goes to the pond already isn't sent there again", async () => {
  const { done, tap } = open({ fishingResponse: () => "noRod" });
  await tap("pond");
  await tap("pond", { at: { x: 3, y: 0, z: 0 } });
  expect(done).toEqual(["does explore"]);
});

test.each([
  ["without a rod", { fishingResponse: () => "noRod" as const }, "要是有鱼竿就好了。", []],
  ["with the rod at home", { fishingResponse: () => "equipRod" as const }, "我有鱼竿啦，先去背包装备一下吧！", []],
  ["without a login", { account: () => "" }, "登录后就可以用鸭币啦", []],
  [
    "without coins",
    { useItem: async () => ({ used: false, useReason: "INSUFFICIENT_COINS" as const }) },
    "",
    ["needs 2"],
  ],
  [
    "tired",
    { useItem: async () => ({ used: false, useReason: "LOW_STAMINA" as const }) },
    "体力不足，回小屋吃点东西再来钓鱼吧",
    [],
  ],
  [
    "without a network",
    {
      useItem: async () => {
        throw new Hitch("网络不太好");
      },
    },
    "网络不太好",
    [],
  ],
])("%s nobody fishes, and he says why", async (_, more, says, done) => {
  const yard = open(more);
  yard.yard.state.says = "";
  await yard.yard.play("fishPond");
  expect(yard.yard.state.says).toBe(says);
  expect(yard.done.filter((what) => !what.startsWith("says"))).toEqual(done);
});

test("only who has slid down to the lawn has slid", async () => {
  const { yard, done, arrive } = open();
  await yard.play("slide");
  arrive("interrupted");
  await vi.waitFor(() => expect(yard.isBusy.value).toBe(false));
  await yard.play("slide");
  arrive();
  await vi.waitFor(() => expect(yard.isBusy.value).toBe(false));
  expect(done).toEqual(["pays slide 1", "does slide", "pays slide 1", "does slide", "keeps slide"]);
});
