import { petLevel } from "../state";
import { isVoicePlaying, playVoice } from "../voice";

const quietMs = 3000;
let [walks, saidAt] = [0, -Infinity];

/** Setting off he says so, but not with every step that she asks for. Answers with how to end it. */
export function playWalkVoice() {
  const now = performance.now();
  if (now - saidAt < quietMs || isVoicePlaying("walkAround") || isVoicePlaying("catchphrase")) return undefined;
  saidAt = now;
  if (petLevel() >= 3) walks++;
  return playVoice(petLevel() >= 3 && walks % 3 === 0 ? "catchphrase" : "walkAround");
}
