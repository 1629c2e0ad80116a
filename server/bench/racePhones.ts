import { setTimeout as wait } from "node:timers/promises";
import { isMainThread, parentPort } from "node:worker_threads";
import type { RaceState } from "@velmo/protocol";
import { chance } from "../src/areas/pet/testLives.ts";
import { callPet } from "./callPet.ts";

export type Phone = { token: string; userNo: string };
/** What nobody but the server knows. */
export type Solution = { word: string; wordId: string; choiceId: string }[];
/** One race: who plays it, and how long they read before they answer. */
export type Racing = { raceId: string; solution: Solution; phones: Phone[]; restMs: number };
export type Running = Racing & { beginsAfterMs: number };

/** Until it is answered; `isTwice` sends it a second time at once, as phones on a bad line do. */
export async function surely(phone: Phone, action: string, body: object, isTwice = false) {
  const send = async () => {
    for (;;) {
      try {
        return await callPet(phone.token, action, { account: phone.userNo, ...body });
      } catch {
        await wait(100);
      }
    }
  };
  const [reply] = await Promise.all(isTwice ? [send(), send()] : [send()]);
  return reply!.status === 1001 ? (reply!.datas as RaceState) : undefined;
}

function rightAnswer({ id, current, turn }: RaceState, solution: Solution) {
  const asked = current!.board?.[0]!.id ?? current!.word;
  const { wordId, choiceId } = solution.find((each) => [each.wordId, each.word].includes(asked!))!;
  return { raceId: id, turn, wordId, choiceId };
}

/** So often the app asks how the others are doing, as long as she does nothing. */
const asksMs = 1600;

/** One phone in a race, until it is over for her. Answers with how long the server took for each answer. */
export async function play(
  phone: Phone,
  { raceId, solution, restMs }: Racing,
  { next, of }: ReturnType<typeof chance>,
  shareSentTwice = 0,
) {
  const times: number[] = [];
  const say = (action: string, body: object) => surely(phone, action, body, next() < shareSentTwice);
  const look = () => say("race-state", { raceId });
  let state = await look();
  for (let failures = 0; failures < 50;) {
    if (!state || state.status !== "running" || state.finished) break;
    if (!state.current) {
      await wait(Math.max(300, (state.startAt ?? 0) - state.serverNow));
      state = await look();
      continue;
    }
    const answer = rightAnswer(state, solution);
    if (next() < 0.15) answer.choiceId = of(state.current.options).id;
    // She reads it first.
    let reads = restMs * (0.5 + next());
    for (; reads > asksMs; reads -= asksMs) {
      await wait(asksMs);
      await look();
    }
    await wait(reads);
    const begin = performance.now();
    const after = await say("race-answer", answer);
    times.push(performance.now() - begin);
    if (!after) failures++;
    state = after ?? (await look());
  }
  return times;
}

/** Everybody has joined, and the host begins after a while. */
async function hold(race: Running, luck: ReturnType<typeof chance>) {
  await wait(race.beginsAfterMs);
  await surely(race.phones[0]!, "race-start", { raceId: race.raceId });
  return Promise.all(race.phones.map((phone) => play(phone, race, luck)));
}

// Four hundred phones in one thread would wait for each other, and count that as the server's time.
if (!isMainThread)
  parentPort!.on("message", async ({ id, races }: { id: number; races: Running[] }) => {
    const times = await Promise.all(races.map((race) => hold(race, chance(11 + id))));
    parentPort!.postMessage({ id, times: times.flat(2) });
  });
