import type { Body, SceneCompletion, SceneEvent, SceneResume, SceneSession, SceneStage } from "@velmo/protocol";
import { and, asc, eq, max, sql } from "drizzle-orm";
import type { Queries } from "../../database/migrate.ts";
import { Refusal } from "../../http/refusal.ts";
import { requirementKey, satisfied, summaryOf } from "./evidence.ts";
import { sceneEvents, scenes, sceneSessions } from "./tables.ts";

const lost = () => new Refusal("没有找到这个故事，请返回词书重新进入");

export async function previewOf(db: Queries, accountId: number, sceneId: number) {
  const hers = and(eq(scenes.id, sceneId), eq(scenes.accountId, accountId));
  const [scene] = await db.select({ preview: scenes.preview }).from(scenes).where(hers);
  if (!scene) throw lost();
  return scene.preview;
}

type Start = Pick<Body<"/kq/scene-vocabulary/session/start">, "sceneVersionId" | "bookId" | "sourceType">;

/** Opened again, a story goes on with the session that it had. */
export async function startSession(
  db: Queries,
  accountId: number,
  { sceneVersionId: sceneId, bookId, sourceType }: Start,
  now: Date,
): Promise<SceneSession> {
  await previewOf(db, accountId, sceneId);
  const start = { accountId, sceneId, bookId: String(bookId), sourceType, startedAt: now };
  await db.insert(sceneSessions).values(start).onConflictDoNothing();
  const [session] = await db
    .select()
    .from(sceneSessions)
    .where(and(eq(sceneSessions.accountId, accountId), eq(sceneSessions.sceneId, sceneId)));
  const { id, key, stage } = session!;
  return { id, sessionKey: key, stage };
}

async function sessionOf(db: Queries, accountId: number, id: number) {
  const [session] = await db
    .select()
    .from(sceneSessions)
    .innerJoin(scenes, eq(scenes.id, sceneSessions.sceneId))
    .where(and(eq(sceneSessions.id, id), eq(sceneSessions.accountId, accountId)));
  if (!session) throw lost();
  const events = await db
    .select({ event: sceneEvents.event, sequence: sceneEvents.sequence })
    .from(sceneEvents)
    .where(eq(sceneEvents.sessionId, id))
    .orderBy(asc(sceneEvents.sequence), asc(sceneEvents.clientEventId));
  return {
    ...session.scene_sessions,
    preview: session.scenes.preview,
    events: events.map(({ event }) => event),
    cursor: events.at(-1)?.sequence ?? 0,
  };
}

const stages: SceneStage[] = ["PREVIEW", "EXPLORING", "CHECKPOINT", "RECONSTRUCTING", "TRANSFERRING", "COMPLETED"];
const isBefore = (one: SceneStage, other: SceneStage) => stages.indexOf(one) < stages.indexOf(other);

export async function resume(db: Queries, accountId: number, id: number): Promise<SceneResume> {
  const { preview, events, cursor, stage, stepId } = await sessionOf(db, accountId, id);
  const done = satisfied(preview, events);
  const open = preview.questions.find((question) => !done.includes(question));
  return {
    confirmedCursor: cursor,
    confirmedStage: stage,
    ...(stepId && { currentStepId: stepId }),
    satisfiedRequirementKeys: done.map(requirementKey),
    // While she is still in the story, it would take her out of it.
    ...(!isBefore(stage, "CHECKPOINT") && {
      firstUnfinishedRequirement: open ? requirementKey(open) : "READY_TO_COMPLETE",
    }),
    pendingCompletion: open ? 0 : 1,
  };
}

/** A phone that lost our reply sends the same events again. An answer that she changed meanwhile takes the place of the first. */
export async function keepEvents(db: Queries, accountId: number, id: number, events: SceneEvent[]) {
  const { sceneId } = await sessionOf(db, accountId, id);
  if (events.some(({ sceneVersionId }) => sceneVersionId !== sceneId)) throw lost();
  const latest = new Map(events.map((event) => [event.clientEventId, event]));
  await db
    .insert(sceneEvents)
    .values(
      [...latest].map(([clientEventId, event]) => {
        return { sessionId: id, clientEventId, sequence: event.eventSequence, event };
      }),
    )
    .onConflictDoUpdate({
      target: [sceneEvents.sessionId, sceneEvents.clientEventId],
      set: { event: sql`excluded.event`, sequence: sql`excluded.sequence` },
    });
  const [held] = await db
    .select({ cursor: max(sceneEvents.sequence) })
    .from(sceneEvents)
    .where(eq(sceneEvents.sessionId, id));
  return { confirmedCursor: held?.cursor ?? 0 };
}

type Move = Pick<Body<"/kq/scene-vocabulary/session/:id/transition">, "nextStage" | "currentStepId">;

/** Never back, and to the end only by completing it. */
export async function moveOn(db: Queries, accountId: number, id: number, { nextStage, currentStepId }: Move) {
  const { stage, stepId, preview } = await sessionOf(db, accountId, id);
  if (nextStage === "COMPLETED" || isBefore(nextStage, stage)) return { stage };
  const placeOf = (step?: number | null) => preview.steps.findIndex((one) => one.id === step);
  const step = placeOf(currentStepId) > placeOf(stepId) ? currentStepId : stepId;
  await db.update(sceneSessions).set({ stage: nextStage, stepId: step }).where(eq(sceneSessions.id, id));
  return { stage: nextStage };
}

/** Asked again, it answers the same. */
export async function complete(db: Queries, accountId: number, id: number): Promise<SceneCompletion> {
  const { preview, events, summary: known } = await sessionOf(db, accountId, id);
  if (known) return { summary: known };
  if (satisfied(preview, events).length < preview.questions.length) throw new Refusal("还有必答题没有完成");
  const summary = summaryOf(preview, events);
  await db.update(sceneSessions).set({ stage: "COMPLETED", summary }).where(eq(sceneSessions.id, id));
  return { summary };
}
