/*
 * Opens the sheets and dialogs over the home. Two open at once; the plan and the check-in fetch
 * their data first and stay away when none comes.
 */
import type { loadAppStatus } from "../../core/calls/accounts";
import { getCheckInWeek, getStudyPlan } from "../../core/calls/study";
import { openOver, whileHere } from "../../platform/pages/over";
import CheckInDialog from "./CheckInDialog.vue";
import { planOf } from "./plan";
import PlanSheet from "./PlanSheet.vue";
import PreferenceSheet from "./PreferenceSheet.vue";
import UpdateDialog from "./UpdateDialog.vue";
import type { Home } from "./useHome";

export const openPreferences = () => openOver(PreferenceSheet);
export const openUpdate = (newest: Awaited<ReturnType<typeof loadAppStatus>>) =>
  openOver(UpdateDialog, () => ({ newest }));

export async function openPlan(home: Home) {
  const stored = await whileHere(getStudyPlan());
  if (stored) openOver(PlanSheet, () => ({ home, first: planOf(stored) }));
}

export async function openCheckIn({ openToday }: Home) {
  const first = await whileHere(getCheckInWeek({}));
  if (!first) return;
  // `onLearn` uses `close` before it could be seen as set, which works because it runs on a later
  // tap, once `openOver` has returned.
  const close = openOver(CheckInDialog, () => ({
    first,
    onLearn() {
      close();
      return openToday();
    },
  }));
}
