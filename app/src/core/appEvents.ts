import { createEvents } from "../platform/events";

/** What the whole app may want to hear of, and what comes with it. */
export type AppEvents = {
  /** A learner has signed in; pages that were open before load anew. */
  onLoginSuccess: void;
};
export const appEvents = createEvents<AppEvents>();
