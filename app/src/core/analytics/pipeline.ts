/*
 * Gathers what learners and visitors do and sends it to the server under its owner, which is a
 * learner's number or `anon:` with a visitor's id. Page timing, tasks and single events meet in
 * `record`, which completes an event and puts it in the queue. `flushAnalytics` then sends what
 * waits for the present owner, and the queue reaches the server through `send`. A visitor has no
 * owner until `flushOnce` has fetched her a window. Loading the module starts the page timing, the
 * watcher, the hooks, the interval and a first flush.
 */
import { sha256 } from "@noble/hashes/sha2.js";
import { bytesToHex, utf8ToBytes } from "@noble/hashes/utils.js";
import type { AnalyticsEvent, BatchAnswer, EventFields, EventName, FeatureCode } from "@velmo/protocol";
import { watch } from "vue";
import { onEveryPage, getCurrentPage } from "../../platform/pages/stack";
import { readStored, writeStored } from "../../platform/storage";
import { askQuietly } from "../apiClient";
import { DeviceIdentity } from "../deviceIdentity";
import { noteMistake } from "../mistakes";
import { accessToken, accountNumber } from "../session";
import { AnalyticsQueue, type Owner, type QueueRecord } from "./AnalyticsQueue";
import { AnalyticsTaskRegistry, type AnalyticsTask, type EntryFields } from "./AnalyticsTaskRegistry";
import { AnonymousWindowStore, ownerOf, type AnonymousWindow } from "./AnonymousWindowStore";
import { installModuleUsageTracking } from "./usageTracking";

const flushEveryMs = 10_000;
const timeoutMs = 10_000;
const { appId, build, deviceType: platform } = DeviceIdentity;

const random = () => Math.random().toString(36).slice(2);
const newId = (kind: string) => `${kind}-${Date.now().toString(36)}-${random()}`;
/** The same text gives the same id, so what is recorded twice is stored once. */
const derivedId = (text: string) => bytesToHex(sha256(utf8ToBytes(`${appId}:${text}`)));

const analyticsEventQueue = new AnalyticsQueue({
  load: () => readStored<QueueRecord>("analytics.v1.queue"),
  save: (record) => writeStored("analytics.v1.queue", record),
  send,
});
const windows = new AnonymousWindowStore({
  load: () => readStored<AnonymousWindow[]>("analytics.v2.anonymousWindows"),
  save: (all) => writeStored("analytics.v2.anonymousWindows", all),
  discard: (owner, reason) => analyticsEventQueue.discard(owner, reason),
});
const analyticsTasks = new AnalyticsTaskRegistry({
  load: () => readStored<Record<string, AnalyticsTask>>("analytics.v1.tasks"),
  save: (all) => writeStored("analytics.v1.tasks", all),
  id: () => newId("e"),
});

/** Events go out under their owner or not at all: her token is read in the same breath as her name. */
function send(owner: Owner, events: AnalyticsEvent[]): Promise<BatchAnswer> {
  if (owner === accountNumber())
    return askQuietly("/kq/analytics/batch", { events }, { timeoutMs, token: accessToken() });
  const window = windows.find(owner);
  // A learner who has signed out ends up here too: the owners of windows begin with `anon:`, so
  // her number finds none, and her events are not sent with somebody else's token.
  if (!window) return Promise.reject(new Error("IDENTITY_CHANGED"));
  return askQuietly(
    "/kq/analytics/anonymous/batch",
    { events },
    { timeoutMs, headers: { "X-Analytics-Token": window.token } },
  );
}

/** Who sits before the screen: a learner, a visitor, or "" before the server has given her a window. */
function analyticsIdentity(): Owner {
  const learner = accountNumber();
  // From the moment she signs in, what she did as a visitor is hers and nobody else's.
  if (learner) windows.forLogin(learner);
  // `current` passes over claimed windows, so after a learner signs out the owner is "" until a
  // flush has added a new window.
  const window = learner ? undefined : windows.current();
  return learner || (window ? ownerOf(window) : "");
}

function record(
  owner: Owner,
  eventName: EventName,
  featureCode: FeatureCode,
  fields: EventFields,
  eventId = newId("e"),
  eventTime = Date.now(),
) {
  const whose = owner.startsWith("anon:") ? {} : { userNo: owner };
  analyticsEventQueue.enqueue(owner, {
    ...fields,
    eventId,
    schemaVersion: 1,
    eventName,
    featureCode,
    eventTime,
    appId,
    build: String(build),
    platform,
    ...whose,
  });
}

/**
 * An `eventId` or `eventTime` left undefined gets its default in `record`. `trackEvent` hands in
 * the learner and time of its own call, because this module may load later, when somebody else is
 * there.
 */
export function emitAnalyticsEvent(
  eventName: EventName,
  featureCode: FeatureCode,
  fields: EventFields = {},
  eventId?: string,
  eventTime?: number,
  owner = analyticsIdentity(),
) {
  record(owner, eventName, featureCode, fields, eventId, eventTime);
}

const usage = installModuleUsageTracking({
  owner: analyticsIdentity,
  newId: () => newId("usage"),
  emit(session, segmentStart, segmentEnd, evidence) {
    const { id: taskId, route: contentId, feature, owner } = session;
    // The number rises with each segment, whatever its evidence, so no two segments of a visit
    // share an id: the first is derived from `usage:<taskId>:0`, the next from `usage:<taskId>:1`.
    const sequence = session.sequence++;
    const fields = { taskId, contentId, segmentStart, segmentEnd, sequence, evidence };
    record(owner, "module_usage", feature, fields, derivedId(`usage:${taskId}:${sequence}`), segmentEnd);
  },
});

let flushing: Promise<void> | undefined;
/** Sends what waits for whoever sits here. What fails stays and goes out later. */
export function flushAnalytics(): Promise<void> {
  flushing ??= flushOnce()
    .catch(noteMistake)
    .finally(() => (flushing = undefined));
  return flushing;
}

async function flushOnce() {
  const learner = accountNumber();
  if (learner) await handOverWindows(learner);
  else if (!windows.current()) {
    windows.add(await askQuietly("/kq/analytics/anonymous/session", {}, { timeoutMs }));
    // The page in front could not be timed while it had no owner; this begins its visit now that
    // there is one.
    usage.ownerChanged();
  }
  // Asked again after the waiting: if she signed in meanwhile, it is her own queue that goes out.
  const owner = analyticsIdentity();
  if (owner) await analyticsEventQueue.flush(owner);
}

/** First the events of a window, then the window itself; what can't go now goes next time. */
async function handOverWindows(userNo: string) {
  for (const window of windows.forLogin(userNo)) {
    const owner = ownerOf(window);
    // Each round has to leave fewer events than the one before. If 70 wait and 20 remain, it goes
    // on; if 70 remain, it returns, so a queue that can't send does not loop here, and the window
    // stays for the next flush.
    for (let left = analyticsEventQueue.pending(owner); left > 0; left = analyticsEventQueue.pending(owner)) {
      await analyticsEventQueue.flush(owner);
      if (analyticsEventQueue.pending(owner) >= left) return;
    }
    // After the waiting somebody else may be signed in, and the link would join this `userNo` to
    // another learner's access token.
    if (accountNumber() !== userNo) return;
    const headers = { "X-Analytics-Token": window.token };
    await askQuietly("/kq/analytics/identity/link", { userNo }, { timeoutMs, token: accessToken(), headers });
    // Only after the link has succeeded. If the request fails, the window stays stored, and the
    // next flush tries the link again even when no events are left.
    windows.remove(window.anonymousId);
  }
}

export type OpenTask = { key: string; id: string; owner: Owner; feature: FeatureCode; fields: EventFields };

export function openTask(
  feature: FeatureCode,
  contentId: string,
  learningMode: string,
  forceNew: boolean,
  contentVersion: string,
): OpenTask | undefined {
  const owner = analyticsIdentity();
  if (!owner) return undefined;
  const { practiceBookId, analyticsGroupId } = getCurrentPage()?.query ?? {};
  const entry: EntryFields = {
    ...(practiceBookId && { practiceBookId }),
    ...(analyticsGroupId && { analyticsGroupId }),
  };
  const key = JSON.stringify([owner, feature, contentId, learningMode, contentVersion]);
  const task = analyticsTasks.open(key, forceNew, entry);
  const fields = { ...task.entry, taskId: task.id, contentId, learningMode };
  const { parentTaskId } = task;
  record(owner, task.resume ? "task_resume" : "task_start", feature, {
    ...fields,
    ...(parentTaskId && { parentTaskId }),
    ...(contentVersion && { contentVersion }),
  });
  // A task for `WORD_STUDY` on a `UNIT_STUDY` page ends the visit timed so far and begins another
  // under `WORD_STUDY`.
  usage.refineUsageFeature(feature);
  return { key, id: task.id, owner, feature, fields };
}

const isAnalyticsTaskOpen = (task: OpenTask | undefined): task is OpenTask =>
  task !== undefined && task.owner === analyticsIdentity() && analyticsTasks.isOpen(task.key, task.id);

export function completeTask(task: OpenTask | undefined) {
  if (!isAnalyticsTaskOpen(task)) return;
  record(task.owner, "task_complete", task.feature, { ...task.fields, result: "client_reported" });
  analyticsTasks.complete(task.key);
}

export function reportProgress(
  task: OpenTask | undefined,
  segmentStart: number,
  segmentEnd: number,
  evidence: string,
  progress?: number,
) {
  // An empty or reversed segment is dropped before it takes a sequence number. A task begun under
  // another owner is dropped as well, for instance a visitor's once she has signed in.
  if (!isAnalyticsTaskOpen(task) || segmentEnd <= segmentStart) return;
  const sequence = analyticsTasks.nextSequence(task.key);
  const fields = {
    ...task.fields,
    segmentStart,
    segmentEnd,
    sequence,
    evidence,
    ...(progress !== undefined && { progress }),
  };
  record(task.owner, "learning_progress", task.feature, fields, derivedId(`${task.id}:${sequence}`), segmentEnd);
}

// A sync watcher runs at the change itself and not in a later batch, so the old visit closes under
// its old owner and the time after it goes to the new one.
watch(accountNumber, () => usage.ownerChanged(), { flush: "sync" });
for (const hook of ["show", "hide", "unload"] as const) onEveryPage(hook, () => void flushAnalytics());
setInterval(() => void flushAnalytics(), flushEveryMs);
void flushAnalytics();
