import { keptRecord } from "../../../core/kept";

/** How this phone plays the battle, which has the switches. Less movement counts in every game. */
export const gamePreferences = keptRecord("monster-adventure-preferences", {
  music: true,
  /** Short sounds; words are read all the same. */
  sfx: true,
  vibration: true,
  /** Less movement, whatever the phone says. */
  reduced: false,
});
