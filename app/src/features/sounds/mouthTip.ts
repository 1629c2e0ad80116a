import { PHONETIC_ATLAS } from "virtual:phonetic-atlas";

/** What lips, teeth and tongue do for a sound, in a sentence; nothing for what isn't in the chart. */
export const mouthTip = (sound: string) =>
  PHONETIC_ATLAS.find(({ ipa }) => ipa === sound.replace("ɡ", "g"))?.tips.lips_and_teeth;
