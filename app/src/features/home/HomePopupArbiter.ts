/**
 * Lets the home show one thing at a time that nobody asked for: at most one a visit, a minute after the last one or
 * after a dialog, and never over something that the learner has opened.
 */
export class HomePopupArbiter {
  private owner: string | undefined;
  private nextAt = 0;
  private shown = false;
  private active = false;
  private blocked = false;
  private readonly clock: () => number;
  private readonly restMs: number;
  constructor(clock: () => number = Date.now, restMs = 60_000) {
    this.clock = clock;
    this.restMs = restMs;
  }

  beginVisit() {
    this.active = true;
    this.shown = false;
  }
  setActive(active: boolean) {
    this.active = active;
  }
  setBlocked(blocked: boolean) {
    this.blocked = blocked;
  }
  canOpen() {
    return this.active && !this.blocked && !this.owner && !this.shown && this.clock() >= this.nextAt;
  }
  acquire(id: string) {
    if (!this.canOpen()) return false;
    this.owner = id;
    return true;
  }
  /** Given up before anybody saw it: something else may have the turn at once. */
  abandon(id: string) {
    if (this.owner === id) this.owner = undefined;
  }
  displayed(id: string) {
    if (this.owner === id) this.shown = true;
  }
  release(id: string) {
    if (this.owner !== id) return;
    this.owner = undefined;
    this.defer();
  }
  defer() {
    this.nextAt = Math.max(this.nextAt, this.clock() + this.restMs);
  }
}
