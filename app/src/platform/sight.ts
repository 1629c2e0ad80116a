import { inject, onScopeDispose, type InjectionKey } from "vue";

/** A page of the stack says by it when another one covers it. */
export const sightKey: InjectionKey<(run: () => unknown) => void> = Symbol("sight");

/** Runs when whatever this part stands on goes out of sight. The pet's room has no pages: only the phone itself hides it. */
export function onOutOfSight(run: () => unknown) {
  const listen = inject(sightKey, undefined);
  if (listen) return listen(run);
  const look = () => void (document.visibilityState === "hidden" && run());
  document.addEventListener("visibilitychange", look);
  onScopeDispose(() => document.removeEventListener("visibilitychange", look));
}
