import type { FeatureCode } from "@velmo/protocol";
import { onEveryPage, getCurrentPage, type Page } from "../../platform/pages/stack";
import type { Owner } from "./AnalyticsQueue";
import { mayRefine, resolveFeatureCode } from "./featureCode";
import { ModuleUsageTimer, type Evidence } from "./ModuleUsageTimer";

/** One visit to a page, by one learner, for one purpose. */
export type UsageSession = {
  id: string;
  page: Page;
  route: string;
  feature: FeatureCode;
  owner: Owner;
  sequence: number;
};
type Parts = {
  /** Whose time it is; "" while nobody knows. */
  owner: () => Owner;
  emit: (session: UsageSession, start: number, end: number, evidence: Evidence) => void;
  newId: () => string;
};

const heartbeatMs = 15_000;

/** Times every page by its hooks; no page does anything for it. */
export function installModuleUsageTracking({ owner, emit, newId }: Parts) {
  const timer = new ModuleUsageTimer(emit);
  const refined = new WeakMap<Page, FeatureCode>();
  let inFront: Page | undefined;
  let session: UsageSession | undefined;
  let timedUntil = 0;

  const featureOf = (page: Page) => refined.get(page) ?? resolveFeatureCode(page.path, page.query);

  function begin() {
    const now = Date.now();
    if (session) timedUntil = now;
    timer.close(now);
    session = undefined;
    const feature = inFront && featureOf(inFront);
    if (!inFront || !feature || !owner()) return;
    session = { id: newId(), page: inFront, route: inFront.path.slice(1), feature, owner: owner(), sequence: 0 };
    // The first page stands there, and is in use, before this code has come; a visitor's before the server has answered.
    const start = Math.max(inFront.shownAt, timedUntil, now - heartbeatMs);
    timer.open(session, start);
    if (inFront.usedAt > start) timer.input(inFront.usedAt);
    timer.tick(now);
  }
  function show(page: Page) {
    inFront = page;
    begin();
  }
  function end(page: Page) {
    if (inFront !== page) return;
    inFront = undefined;
    begin();
  }

  const top = getCurrentPage();
  if (top && document.visibilityState === "visible") show(top);
  onEveryPage("show", show);
  onEveryPage("hide", end);
  onEveryPage("unload", end);
  onEveryPage("input", (page) => {
    if (page === inFront) timer.input(Date.now());
  });
  setInterval(() => timer.tick(Date.now()), heartbeatMs);

  return {
    /** Somebody else sits before the page from now on, or we have just learned who does. */
    ownerChanged() {
      if (session?.owner !== (owner() || undefined)) begin();
    },
    /** A task on the page in front has said more exactly what it is for. */
    refineUsageFeature(feature: FeatureCode) {
      if (!inFront || feature === featureOf(inFront)) return;
      if (!mayRefine(resolveFeatureCode(inFront.path, inFront.query), feature)) return;
      refined.set(inFront, feature);
      begin();
    },
  };
}
