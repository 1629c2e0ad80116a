import { keptRecord } from "../../../core/kept";

/** How this phone plays: the battle asks, and all games keep to it. */
export const gamePreferences = keptRecord("monster-adventure-preferences", {
  music: true,
  /** Short sounds; words are read all the same. */
  sfx: true,
  vibration: true,
  /** Less movement, whatever the phone says. */
  reduced: false,
});
