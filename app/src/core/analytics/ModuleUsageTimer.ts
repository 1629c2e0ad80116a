/**
 * Turns timed calls into segments of two kinds for the session that is open. Time is counted only
 * in `tick`, which measures from `last` to the given moment and gathers segments in `pending`
 * until a heartbeat has passed and `flush` emits them. `open` has to come first, since `show` does
 * nothing without a session. `hide` and `close` emit the rest while the session is still set.
 */
export type Evidence = "module_foreground" | "module_engaged";
type Segment = [start: number, end: number];

/**
 * Times one page visit after another: how long a page is in front, and how long somebody is at it, which is until
 * `idleMs` after the last input. It knows no clock; each call brings its moment.
 */
export class ModuleUsageTimer<Session extends { id: string }> {
  private session?: Session;
  private visible = false;
  private last?: number;
  private inputAt?: number;
  private pending = new Map<Evidence, Segment[]>();
  private flushedAt = 0;
  private readonly emit: (session: Session, start: number, end: number, evidence: Evidence) => void;
  private readonly heartbeatMs: number;
  private readonly idleMs: number;
  private readonly maxGapMs: number;

  constructor(
    emit: ModuleUsageTimer<Session>["emit"],
    { heartbeatMs = 15_000, idleMs = 30_000, maxGapMs = 20_000 } = {},
  ) {
    this.emit = emit;
    this.heartbeatMs = heartbeatMs;
    this.idleMs = idleMs;
    this.maxGapMs = maxGapMs;
  }

  open(session: Session, time: number) {
    if (session.id !== this.session?.id) {
      this.hide(time);
      this.session = session;
    }
    this.show(time);
  }

  show(time: number) {
    if (!this.session || this.visible) return;
    this.visible = true;
    this.last = this.flushedAt = time;
  }

  input(time: number) {
    if (!this.visible) return;
    // Counts the time so far before the touch is noted; the other way round, the stretch before
    // the touch would count as engaged.
    this.tick(time);
    this.inputAt = time;
  }

  tick(time: number) {
    if (!this.visible || this.last === undefined) return;
    const previous = this.last;
    this.last = time;
    // The phone slept, or somebody set its clock: nobody knows what happened meanwhile.
    if (time <= previous || time - previous > this.maxGapMs) {
      this.inputAt = undefined;
      return;
    }
    this.add(previous, time, "module_foreground");
    // Without a touch this is -Infinity and nothing is added. After a touch at 5 s, with 30 s of
    // idle time, a stretch from 30 to 45 s is engaged up to 35 s.
    const engagedEnd = Math.min(time, (this.inputAt ?? -Infinity) + this.idleMs);
    if (engagedEnd > previous) this.add(previous, engagedEnd, "module_engaged");
    if (time - this.flushedAt >= this.heartbeatMs) this.flush(time);
  }

  flush(time: number) {
    const segments = [...this.pending];
    this.pending.clear();
    this.flushedAt = time;
    for (const [evidence, list] of segments)
      for (const [start, end] of list) this.emit(this.session!, start, end, evidence);
  }

  hide(time: number) {
    this.tick(time);
    this.flush(time);
    this.visible = false;
    this.last = this.inputAt = undefined;
  }

  close(time: number) {
    this.hide(time);
    this.session = undefined;
  }

  private add(start: number, end: number, evidence: Evidence) {
    const list = this.pending.get(evidence) ?? [];
    this.pending.set(evidence, list);
    const latest = list.at(-1);
    // A stretch that starts where the latest one ended lengthens it, so several ticks between two
    // flushes give one segment.
    if (latest?.[1] === start) latest[1] = end;
    else list.push([start, end]);
  }
}
