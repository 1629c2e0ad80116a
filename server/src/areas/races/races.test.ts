import type { RaceState } from "@velmo/protocol";
import { optionWord } from "@velmo/content";
import { sql } from "drizzle-orm";
import { describe, expect, test as plain } from "vitest";
import { test, type House } from "../../testHouse.ts";
import { books } from "../books/tables.ts";
import { takeBook } from "../books/shelf.ts";
import { coinsOf } from "../coins/coins.ts";
import { coinEntries } from "../coins/tables.ts";
import { bookOf } from "../study/testBook.ts";
import { befriend } from "../friends/friendships.ts";
import { asQuestions, inStages, shownQuestion, stageWords, type Candidate } from "./questions.ts";
import { bonusFor, judged, type Placed, type Runner } from "./rules.ts";
import { endOverdue } from "./races.ts";
import { raceWords } from "./tables.ts";
import { shortened } from "./words.ts";

type Learner = Awaited<ReturnType<House["learner"]>>;

const candidate = (word: string, meaning: string): Candidate => ({
  option: optionWord({ word, mean: [meaning] }),
  text: meaning,
});
const some = [
  ["big", "adj. 大的"],
  ["large", "adj. 大的"],
  ["cat", "n. 猫"],
  ["dog", "n. 狗"],
  ["run", "v. 跑"],
  ["huge", "adj. 大的；巨大的"],
].map(([word, meaning]) => candidate(word!, meaning!));

plain("no stage asks for two words of one meaning, and no monster offers two right ones", () => {
  for (let round = 0; round < 50; round++) {
    const order = inStages(some, 200);
    for (let start = 0; start < order.length; start += stageWords) {
      const big = order.slice(start, start + stageWords).filter(({ text }) => text.includes("大"));
      expect(big.length).toBeLessThan(2);
    }
    for (const { meaning, others } of asQuestions(order, some, true))
      if (meaning.includes("大")) expect(others.filter(({ text }) => text.includes("大"))).toEqual([]);
  }
});

plain("what a player sees says nothing of what is right", () => {
  const order = asQuestions(inStages(some, 3), some, true);
  const places = new Set<number>();
  for (let round = 0; round < 60; round++) {
    const [question] = asQuestions([some[2]!], some, true);
    places.add(shownQuestion("monster", [question!]).options.findIndex(({ text }) => text === "n. 猫"));
  }
  expect(places.size, "the right one stands anywhere").toBe(4);
  const { board, options } = shownQuestion("match", order);
  expect(Object.keys(board![0]!).concat(Object.keys(options[0]!))).toEqual(["id", "word", "id", "text"]);
});

describe("an answer", () => {
  const words = ["a", "b", "c", "d"].map((word, position): Placed => ({
    word,
    meaning: word,
    wordId: `w${word}`,
    choiceId: `c${word}`,
    others: [],
    position,
  }));
  const now = new Date(10_000);
  const runner = { turn: 1, cleared: [2], wrong: 0, misses: 0, waitsUntil: null };
  plain.each([
    ["the right pair", "match", { turn: 1, wordId: "wb", choiceId: "cb" }, "right"],
    ["a pair that doesn't belong together", "match", { turn: 1, wordId: "wb", choiceId: "ca" }, "wrong"],
    ["a choice without its card", "match", { turn: 1, choiceId: "cb" }, "wrong"],
    ["one that was taken already", "match", { turn: 0, wordId: "wc", choiceId: "cc" }, "past"],
    ["one from the future", "match", { turn: 2, wordId: "wb", choiceId: "cb" }, "early"],
    ["the right meaning", "monster", { turn: 1, choiceId: "ca" }, "right"],
    ["another one", "monster", { turn: 1, choiceId: "cb" }, "wrong"],
  ])("%s", (_, game, answer, verdict) => {
    expect(judged(game, runner, words, answer, now).verdict).toBe(verdict);
  });
  plain("each wrong answer to a board makes the next pause longer, and a new board begins anew", () => {
    let [tapper, at] = [{ ...runner, turn: 2 } as Runner, now];
    const tap = (wordId: string, choiceId: string, after = 0) =>
      judged("match", tapper, words, { turn: tapper.turn, wordId, choiceId }, new Date(at.getTime() + after));
    for (const pause of [1000, 3000, 6000, 6000]) {
      tapper = tap("wb", "ca").runner!;
      expect([tap("wb", "cb", pause - 1).verdict, tap("wb", "cb", pause).verdict]).toEqual(["early", "right"]);
      at = tapper.waitsUntil!;
    }
    for (const letter of ["a", "b"]) {
      tapper = tap(`w${letter}`, `c${letter}`).runner!;
      at = tapper.waitsUntil!;
    }
    expect(tapper).toMatchObject({ turn: 4, wrong: 4, misses: 0 });
  });
  plain.each([
    ["quick and right", 16, 1, 60_000, 4],
    ["too many mistakes", 16, 2, 60_000, 0],
    ["too slow", 16, 0, 97_000, 0],
    ["too short a race", 7, 0, 1000, 0],
  ])("the bonus: %s", (_, count, wrong, ms, bonus) => expect(bonusFor(count, wrong, ms)).toBe(bonus));
});

plain.each([
  ["n. 灯笼；提灯；（旧时的）灯", "灯笼；提灯"],
  ["v. & n. 收获", "收获"],
  ["（用手）推", "推"],
])("%s fits on a card", (meaning, card) => expect(shortened(meaning)).toBe(card));

/** So many learners with a hundred coins each, who are all friends of the first. */
async function friends(house: House, count: number) {
  const people = await Promise.all(Array.from({ length: count }, () => house.learner()));
  const [host, ...others] = people as [Learner, ...Learner[]];
  for (const { id } of people)
    await house.db
      .insert(coinEntries)
      .values({ accountId: id, amount: 100, reason: "gift", requestId: "test", at: house.now });
  for (const { id } of others) await house.db.transaction((turn) => befriend(turn, [host.id, id], house.now));
  return people;
}
const spellings = ["apple", "river", "dog", "window", "teacher", "jump", "yellow", "morning", "bread", "happy"];
let requests = 0;
async function invite(house: House, people: Learner[], game: "match" | "monster" = "match", wordLimit = 5) {
  const [host, ...others] = people as [Learner, ...Learner[]];
  const bookId = "race";
  if (!(await house.db.$count(books))) await bookOf(house.db, bookId, spellings);
  await takeBook(house.db, host, bookId);
  expect(await host.ask("/kq/seed/zolu/race-books", {})).toContainEqual(expect.objectContaining({ id: bookId }));
  const units = (await host.ask("/kq/seed/zolu/race-units", { bookId })).slice(0, 2);
  const codes = await Promise.all(others.map(async (one) => (await one.ask("/kq/seed/zolu/friends", {})).code));
  return host.ask("/kq/seed/zolu/race-create", {
    account: host.userNo,
    game,
    rewardMode: "coins",
    stake: 10,
    bookId,
    units,
    friendCodes: codes,
    wordLimit,
    requestId: `race-${requests++}`,
  });
}
const step = (one: Learner, name: "join" | "start" | "cancel", { id }: RaceState) =>
  one.send(`/kq/seed/zolu/race-${name}`, { raceId: id, account: one.userNo });
const look = (one: Learner, { id }: RaceState) => one.ask("/kq/seed/zolu/race-state", { raceId: id });

/** The right answer to what she sees, looked up where no player can. */
async function rightAnswer(house: House, state: RaceState) {
  const words = await house.db
    .select()
    .from(raceWords)
    .where(sql`race_id = ${state.id}`);
  const { word, board } = state.current!;
  const asked = words.find((one) => (board ? one.wordId === board[0]!.id : one.word === word))!;
  return { turn: state.turn, choiceId: asked.choiceId, ...(board && { wordId: asked.wordId }) };
}
async function runHome(house: House, one: Learner, race: RaceState) {
  for (let state = await look(one, race); !state.finished;) {
    house.now = new Date(house.now.getTime() + 2000);
    const answer = { ...(await rightAnswer(house, state)), raceId: race.id, account: one.userNo };
    const replies = await Promise.all([answer, answer].map((body) => one.ask("/kq/seed/zolu/race-answer", body)));
    expect(
      replies.map(({ acceptedAnswer }) => acceptedAnswer),
      "also when it is sent twice",
    ).toEqual([true, true]);
    state = replies.at(-1)!;
    expect(state.turn).toBe(answer.turn + 1);
  }
}

test.for(["match", "monster"] as const)("two friends race: %s", async (game, { house }) => {
  const [ann, bob, cat] = (await friends(house, 3)) as [Learner, Learner, Learner];
  const race = await invite(house, [ann, bob, cat], game);
  expect(race).toMatchObject({ status: "lobby", joined: true, host: true, pot: 10, total: 5, current: null });
  expect((await step(ann, "start", race)).message).toContain("至少两人");
  expect((await bob.ask("/kq/seed/zolu/race-list", {})).races).toMatchObject([
    { id: race.id, joined: false, host: false },
  ]);
  await Promise.all([step(bob, "join", race), step(bob, "join", race)]);
  expect(await coinsOf(house.db, bob.id)).toBe(90);
  expect((await step(bob, "start", race)).message).toContain("发起人");
  const begun = (await step(ann, "start", race)).datas;
  expect(begun).toMatchObject({ status: "running", pot: 20, current: null });
  expect((await step(cat, "join", race)).message).toContain("来不及");

  house.now = new Date(begun.startAt!);
  const state = await look(ann, race);
  const { choiceId } = await rightAnswer(house, state);
  const wrong = {
    ...(await rightAnswer(house, state)),
    choiceId: state.current!.options.find(({ id }) => id !== choiceId)!.id,
  };
  const answer = (body: typeof wrong) =>
    ann.send("/kq/seed/zolu/race-answer", { ...body, raceId: race.id, account: ann.userNo });
  expect((await answer(wrong)).datas).toMatchObject({ acceptedAnswer: false, turn: 0 });
  expect((await answer(await rightAnswer(house, state))).message).toContain("别着急");

  await runHome(house, bob, race);
  expect(await look(bob, race)).toMatchObject({ status: "running", won: true, finished: true });
  expect(await look(ann, race)).toMatchObject({ won: false, finished: false });
  await runHome(house, ann, race);
  const end = await look(ann, race);
  expect(end).toMatchObject({ status: "finished", won: false, timedOut: false });
  expect(end.players.map(({ rank, joined }) => [rank, joined])).toEqual([[2, true], [1, true], [0, false]]); // prettier-ignore
  expect([await coinsOf(house.db, ann.id), await coinsOf(house.db, bob.id), await coinsOf(house.db, cat.id)]).toEqual([
    90, 110, 100,
  ]);
});

test("five who come home in the same moment have a place each, and one of them the pot", async ({ house }) => {
  const people = await friends(house, 5);
  const race = await invite(house, people, "monster", 2);
  for (const one of people.slice(1)) await step(one, "join", race);
  house.now = new Date((await step(people[0]!, "start", race)).datas.startAt!);
  await Promise.all(people.map((one) => runHome(house, one, race)));
  const { status, players } = await look(people[0]!, race);
  expect([status, ...players.map(({ rank }) => rank).toSorted()]).toEqual(["finished", 1, 2, 3, 4, 5]);
  const purses = await Promise.all(people.map(({ id }) => coinsOf(house.db, id)));
  expect(purses.toSorted((a, b) => a - b)).toEqual([90, 90, 90, 90, 140]);
});

test("however a race ends, each stake goes where the form said", async ({ house }) => {
  const [ann, bob] = (await friends(house, 2)) as [Learner, Learner];
  const purses = async () => [await coinsOf(house.db, ann.id), await coinsOf(house.db, bob.id)];
  const [called, forgotten, slow] = [
    await invite(house, [ann, bob]),
    await invite(house, [ann, bob]),
    await invite(house, [ann, bob]),
  ];
  for (const race of [called, forgotten, slow]) await step(bob, "join", race);
  expect(await purses()).toEqual([70, 70]);
  expect((await step(bob, "cancel", called)).message).toContain("发起人");
  for (let times = 0; times < 2; times++) expect((await step(ann, "cancel", called)).datas.status).toBe("cancelled");
  expect(await purses(), "called off").toEqual([80, 80]);
  expect(await house.db.$count(raceWords, sql`race_id = ${called.id}`), "words that nobody will be asked").toBe(0);

  await step(ann, "start", slow);
  house.now = new Date(house.now.getTime() + 3_600_000);
  await Promise.all([endOverdue(house.db, house.now), endOverdue(house.db, house.now)]);
  expect((await look(bob, forgotten)).status).toBe("cancelled");
  expect(await look(bob, slow)).toMatchObject({ status: "finished", winnerName: "", timedOut: true, pot: 20 });
  expect(await purses(), "never begun: back; nobody home: out of play").toEqual([90, 90]);
});

test("a race is for those who were invited, and nobody stakes what she hasn't", async ({ house }) => {
  const [ann, bob] = (await friends(house, 2)) as [Learner, Learner];
  const eve = await house.learner();
  const race = await invite(house, [ann, bob]);
  for (const name of ["join", "start", "cancel"] as const)
    expect((await step(eve, name, race)).message).toContain("没有找到");
  expect((await eve.send("/kq/seed/zolu/race-state", { raceId: race.id })).message).toContain("没有找到");
  await expect(invite(house, [eve, bob])).rejects.toThrow("还不是好友");
  await house.db
    .insert(coinEntries)
    .values({ accountId: bob.id, amount: -95, reason: "gift", requestId: "gone", at: house.now });
  expect((await step(bob, "join", race)).message).toContain("金币不足");
  expect((await look(ann, race)).players.map(({ joined }) => joined)).toEqual([true, false]);
});
