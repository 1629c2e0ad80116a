import { roomEvents } from "../../events";
import { refreshRoom, roomState } from "../../state";

const SIGNED_OUT_RETRY_MS = [2000, 8000, 30_000];
const afterFailureMs = 60_000;
const regularlyMs = 300_000;

/**
 * Asks for the room again whenever the server may know more: when a day begins, when a check-in lets him grow, when she
 * comes back to the page or to the network.
 */
export function keepAsking() {
  let growing: ReturnType<typeof setTimeout> | undefined;
  let retry: ReturnType<typeof setTimeout> | undefined;
  let step = 0;
  let hasFailedSignedOut = false;

  /** He may still grow without her doing anything here. */
  const mayGrow = () => (roomState.growth?.level ?? 1) < 3 || roomState.checkInReward !== undefined;
  function askIn(ms: number) {
    clearTimeout(growing);
    growing = setTimeout(refreshRoom, ms);
  }
  function resetRetries() {
    clearTimeout(retry);
    retry = undefined;
    step = 0;
  }

  roomEvents.on("zolu-wallet", () => {
    resetRetries();
    hasFailedSignedOut = false;
    clearTimeout(growing);
    const after = roomState.growth?.refreshAfterMs ?? 0;
    if (mayGrow() && after > 0) askIn(Math.max(1000, after + 150));
  });
  roomEvents.on("zolu-wallet-error", () => {
    if (roomState.account) return void (mayGrow() && askIn(afterFailureMs));
    if (roomState.guest) return;
    hasFailedSignedOut = true;
    if (retry || document.hidden || step >= SIGNED_OUT_RETRY_MS.length) return;
    retry = setTimeout(() => {
      retry = undefined;
      if (!document.hidden) void refreshRoom();
    }, SIGNED_OUT_RETRY_MS[step++]);
  });

  function comeBack() {
    if (document.hidden || roomState.guest || !(roomState.account || hasFailedSignedOut)) return;
    resetRetries();
    void refreshRoom();
  }
  document.addEventListener("visibilitychange", comeBack);
  addEventListener("online", comeBack);
  setInterval(() => !document.hidden && roomState.account && roomState.care && refreshRoom(), regularlyMs);
}
