import type { FeatureCode } from "@velmo/protocol";
import { onEveryPage, topPage, type Page } from "../../platform/pages/stack";
import type { Owner } from "./AnalyticsQueue";
import { mayRefine, resolveFeatureCode } from "./featureCode";
import { ModuleUsageTimer, type Evidence } from "./ModuleUsageTimer";

/** One visit to a page, by one learner, for one purpose. */
export type UsageSession = { id: string; page: Page; route: string; feature: FeatureCode; owner: Owner; sequence: number };
type Parts = {
  /** Whose time it is; "" while nobody knows. */
  owner: () => Owner;
  emit: (session: UsageSession, start: number, end: number, evidence: Evidence) => void;
  newId: () => string;
  now?: () => number;
};

const heartbeatMs = 15_000;

/** Times every page by its hooks; no page does anything for it. `since` is when the page in front came there. */
export function trackModuleUsage({ owner, emit, newId, now = Date.now }: Parts, since: number) {
  const timer = new ModuleUsageTimer(emit);
  const refined = new WeakMap<Page, FeatureCode>();
  let inFront: { page: Page; since: number } | undefined;
  let session: UsageSession | undefined;

  const featureOf = (page: Page) => refined.get(page) ?? resolveFeatureCode(page.path, page.query);

  function begin() {
    const time = now();
    const wasTimed = session !== undefined;
    timer.close(time);
    session = undefined;
    const feature = inFront && featureOf(inFront.page);
    if (!inFront || !feature || !owner()) return;
    const { page, since } = inFront;
    session = { id: newId(), page, route: page.path.slice(1), feature, owner: owner(), sequence: 0 };
    // The first page stands there before this code has come, and a visitor's before the server has answered.
    timer.open(session, wasTimed ? time : Math.max(since, time - heartbeatMs));
    timer.tick(time);
  }
  function end(page: Page) {
    if (inFront?.page !== page) return;
    inFront = undefined;
    begin();
  }

  const top = topPage();
  if (top && document.visibilityState === "visible") {
    inFront = { page: top, since };
    begin();
  }
  onEveryPage("show", (page) => {
    inFront = { page, since: now() };
    begin();
  });
  onEveryPage("hide", end);
  onEveryPage("unload", end);
  onEveryPage("input", (page) => {
    if (page === inFront?.page) timer.input(now());
  });
  setInterval(() => timer.tick(now()), heartbeatMs);

  return {
    /** Somebody else sits before the page from now on, or we have just learned who does. */
    ownerChanged() {
      if (session?.owner !== (owner() || undefined)) begin();
    },
    /** A task on the page in front has said more exactly what it is for. */
    refineUsageFeature(feature: FeatureCode) {
      if (!inFront || feature === featureOf(inFront.page)) return;
      if (!mayRefine(resolveFeatureCode(inFront.page.path, inFront.page.query), feature)) return;
      refined.set(inFront.page, feature);
      begin();
    },
  };
}
