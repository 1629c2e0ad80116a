import type { AnalyticsEvent, BatchAnswer, EventStatus } from "@velmo/protocol";

/** A learner's number, or "anon:" and the id of a visitor's window. */
export type Owner = string;
type Row = { owner: Owner; event: AnalyticsEvent };
export type QueueRecord = { rows: Row[]; dropped: number; rejected: Record<string, number> };

const batchSize = 50;
/** Whatever else the server answers, the event is sent again. */
const settled: Record<Exclude<EventStatus, "OTHER_OWNER">, true> = {
  ACCEPTED: true,
  EVENT_SIZE: true,
  UNKNOWN_FIELD: true,
  INVALID_NUMBER: true,
  INVALID_FIELD: true,
  SCHEMA_VERSION: true,
  APP_MISMATCH: true,
  UNKNOWN_FEATURE: true,
  UNKNOWN_EVENT: true,
  MISSING_FIELD: true,
  EVENT_ID: true,
  TASK_REQUIRED: true,
  EVENT_TIME: true,
  SEGMENT_RANGE: true,
  SEGMENT_REQUIRED: true,
  SEGMENT_ID: true,
  NEGATIVE_NUMBER: true,
  PROGRESS_RANGE: true,
  EVENT_CONFLICT: true,
};

type Parts = {
  load: () => Partial<QueueRecord> | undefined;
  save: (record: QueueRecord) => void;
  send: (owner: Owner, events: AnalyticsEvent[]) => Promise<BatchAnswer>;
  now?: () => number;
  maxEvents?: number;
};

/**
 * Events wait here for their owner until the server has answered for each of them. The record is read anew for
 * every change, because another tab of the browser keeps its events in the same place.
 */
export class AnalyticsQueue {
  private readonly parts: Required<Parts>;
  private busy = false;
  private readonly retries = new Map<Owner, { failures: number; at: number }>();

  constructor(parts: Parts) {
    this.parts = { now: Date.now, maxEvents: 1000, ...parts };
  }

  /** False for an event that waits already, or has no owner. */
  enqueue(owner: Owner, event: AnalyticsEvent): boolean {
    const record = this.read();
    if (
      !owner ||
      !event.eventId ||
      record.rows.some((row) => row.owner === owner && row.event.eventId === event.eventId)
    )
      return false;
    record.rows.push({ owner, event });
    record.dropped += record.rows.splice(0, record.rows.length - this.parts.maxEvents).length;
    this.parts.save(record);
    return true;
  }

  pending(owner: Owner): number {
    return this.read().rows.filter((row) => row.owner === owner).length;
  }

  /** Gives up all that an owner has waiting. */
  discard(owner: Owner, reason: string) {
    const record = this.read();
    const kept = record.rows.filter((row) => row.owner !== owner);
    const gone = record.rows.length - kept.length;
    if (!gone) return;
    this.parts.save({ rows: kept, dropped: record.dropped + gone, rejected: counted(record.rejected, reason, gone) });
    this.retries.delete(owner);
  }

  /** Sends one batch. True when the owner has nothing left. */
  async flush(owner: Owner): Promise<boolean> {
    const { now, send } = this.parts;
    const { failures, at } = this.retries.get(owner) ?? { failures: 0, at: 0 };
    if (this.busy || now() < at) return false;
    const events = this.read()
      .rows.filter((row) => row.owner === owner)
      .slice(0, batchSize)
      .map((row) => row.event);
    if (!events.length) return true;
    this.busy = true;
    try {
      const { results } = await send(owner, events);
      const done = this.settle(owner, new Set(events.map((event) => event.eventId)), results);
      const left = this.pending(owner) > 0;
      if (left) this.retries.set(owner, { failures: 0, at: done ? 0 : now() + 5000 });
      else this.retries.delete(owner);
      return !left;
    } catch {
      this.retries.set(owner, {
        failures: failures + 1,
        at: now() + Math.min(300_000, 1000 * 2 ** Math.min(failures + 1, 8)),
      });
      return false;
    } finally {
      this.busy = false;
    }
  }

  /** How many events of the batch the server has settled. */
  private settle(owner: Owner, sent: Set<string>, results: BatchAnswer["results"]) {
    const record = this.read();
    const done = new Set<string>();
    for (const { eventId, status } of results) {
      if (!sent.has(eventId) || !(status in settled)) continue;
      done.add(eventId);
      if (status !== "ACCEPTED") record.rejected = counted(record.rejected, status, 1);
    }
    this.parts.save({
      ...record,
      rows: record.rows.filter((row) => row.owner !== owner || !done.has(row.event.eventId)),
    });
    return done.size;
  }

  private read(): QueueRecord {
    const { rows, dropped, rejected } = this.parts.load() ?? {};
    const sound = Array.isArray(rows) ? rows.filter((row) => row?.owner && row.event?.eventId) : [];
    return { rows: sound.slice(-this.parts.maxEvents), dropped: Number(dropped) || 0, rejected: { ...rejected } };
  }
}

const counted = (rejected: Record<string, number>, reason: string, more: number) => ({
  ...rejected,
  [reason]: (rejected[reason] ?? 0) + more,
});
