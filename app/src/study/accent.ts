import { useAppSettingStore } from "../core/appSetting";

export type Accent = "uk" | "us";

/** The one that the learner has chosen. */
export const chosenAccent = (): Accent => (useAppSettingStore().isIpaUK ? "uk" : "us");

/** How the word sounds in this accent, between slashes; in the other when this one is missing. */
export function phoneticOf({ uk, us }: { uk: string; us: string }, accent = chosenAccent()) {
  const sound = (accent === "uk" ? uk || us : us || uk) ?? "";
  return sound && `/${sound}/`;
}

/** The address of the recording that a word brings along, in this accent or else in the other. */
export const recordingOf = ({ ukAudio, audio }: { ukAudio?: string; audio?: string }, accent = chosenAccent()) =>
  (accent === "uk" ? ukAudio || audio : audio || ukAudio) ?? "";
