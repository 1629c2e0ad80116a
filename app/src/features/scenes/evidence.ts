import type { SceneEvent } from "@velmo/protocol";
import { ApiError } from "../../core/ApiError";
import { postSceneEvents } from "../../core/calls/scenes";
import { createSubmitQueue } from "../../core/submitQueue";

type Parcel = { sessionId: number; event: SceneEvent };

const mostTogether = 20;
const arrived = new WeakSet<Parcel>();

/** What she did in a story waits on the phone until the server has it. After a tunnel it goes in one piece. */
const parcels = createSubmitQueue<Parcel>("sceneVocabulary.eventQueue.v1", {
  async send(parcel) {
    if (arrived.has(parcel)) return;
    const { sessionId } = parcel;
    const waiting = parcels.sendable().filter((other) => other.sessionId === sessionId && !arrived.has(other));
    const together = waiting.slice(0, mostTogether);
    await postSceneEvents(String(sessionId), { events: together.map(({ event }) => event) });
    for (const sent of together) arrived.add(sent);
  },
});
parcels.start();

export const sendEvidence = parcels.sendAll;

/** Goes on once the server knows everything; without a network nothing is lost, and she is told. */
export async function deliverEvidence() {
  await parcels.sendAll();
  if (parcels.sendable().length) throw new ApiError(-1, "网络不稳定，学习记录已保存在本机，将自动重试");
}

export type Evidence = Omit<SceneEvent, "sceneVersionId" | "clientEventId" | "eventSequence" | "eventTime">;

/** Notes what happens in one session. `name` makes an event one of its kind: noted again it counts once, as it was last. */
export function openEvidence(sessionId: number, sceneVersionId: number, confirmedCursor: number) {
  const unsent = parcels.unsent().filter((parcel) => parcel.sessionId === sessionId);
  let sequence = Math.max(confirmedCursor, ...unsent.map(({ event }) => event.eventSequence));
  function note(name: string, evidence: Evidence) {
    const clientEventId = `${sessionId}-${name}`;
    const eventSequence = ++sequence;
    const event = { ...evidence, sceneVersionId, clientEventId, eventSequence, eventTime: new Date().toISOString() };
    parcels.add({ sessionId, event }, clientEventId);
  }
  /** `cursor`: the last one, which the server has once everything is delivered. */
  return { note, cursor: () => sequence };
}
