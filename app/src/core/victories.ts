import type { Body } from "@velmo/protocol";
import { newRequestId } from "@velmo/rules";
import { recordMonster } from "./calls/games";
import { createSubmitQueue } from "./submitQueue";

type Victory = Body<"/kq/seed/card/monster/record">;

/** Who wants to know how many cards a victory has won, by the victory's key. */
const waiting = new Map<string, (cards: number) => void>();

const queue = createSubmitQueue<Victory>("victories", {
  async send(victory, key) {
    const cards = await recordMonster(victory);
    waiting.get(key)?.(cards);
    waiting.delete(key);
  },
  refused: (_, key) => void waiting.delete(key),
});

/**
 * A monster is beaten. It counts also when the server hears of it much later, and `rewarded` is told of the cards
 * whenever that is. Answers with whether the server has heard of it now.
 */
export async function reportVictory(
  victory: Pick<Victory, "monster" | "killTimes">,
  rewarded: (cards: number) => void,
) {
  const requestId = newRequestId("monster");
  const key = queue.add({ ...victory, requestId, beatenAt: Date.now() }, requestId);
  waiting.set(key, rewarded);
  await queue.sendAll();
  return !waiting.has(key);
}
export const startVictories = queue.start;
