/** What the server gives a visitor to send her events with, for a limited time. */
export type AnonymousWindow = {
  anonymousId: string;
  token: string;
  ttlMillis: number;
  expiresAt: number;
  /** The learner who signed in after it. */ claimUser?: string;
};

type Parts = {
  load: () => AnonymousWindow[] | undefined;
  save: (windows: AnonymousWindow[]) => void;
  /** Gives up the events of a window that is gone. */
  discard: (owner: string, reason: string) => void;
  now?: () => number;
};

const maxWindows = 8;
export const ownerOf = (window: AnonymousWindow) => `anon:${window.anonymousId}`;

export class AnonymousWindowStore {
  private readonly parts: Required<Parts>;
  constructor(parts: Parts) {
    this.parts = { now: Date.now, ...parts };
  }

  /** All that are still good. */
  prune(): AnonymousWindow[] {
    const loaded = this.parts.load();
    const all = Array.isArray(loaded) ? loaded : [];
    const good = all.filter((window) => window.expiresAt > this.parts.now());
    if (good.length === all.length) return all;
    for (const window of all) if (!good.includes(window)) this.parts.discard(ownerOf(window), "ANONYMOUS_EXPIRED");
    this.parts.save(good);
    return good;
  }

  /** The one of whoever is a visitor now. */
  current(): AnonymousWindow | undefined {
    return this.prune().find((window) => !window.claimUser);
  }

  find(owner: string): AnonymousWindow | undefined {
    return this.prune().find((window) => ownerOf(window) === owner);
  }

  add(answer: Pick<AnonymousWindow, "anonymousId" | "token" | "ttlMillis">): AnonymousWindow {
    const windows = this.prune();
    const fresh = { ...answer, expiresAt: this.parts.now() + answer.ttlMillis };
    const kept = windows.slice(-(maxWindows - 1));
    for (const window of windows) if (!kept.includes(window)) this.parts.discard(ownerOf(window), "ANONYMOUS_CAPACITY");
    this.parts.save([...kept, fresh]);
    return fresh;
  }

  /** The windows that belong to a learner now. One that another has claimed stays with her. */
  forLogin(userNo: string): AnonymousWindow[] {
    const windows = this.prune();
    if (windows.some((window) => !window.claimUser)) {
      for (const window of windows) window.claimUser ??= userNo;
      this.parts.save(windows);
    }
    return windows.filter((window) => window.claimUser === userNo);
  }

  remove(anonymousId: string) {
    this.parts.save(this.prune().filter((window) => window.anonymousId !== anonymousId));
  }
}
