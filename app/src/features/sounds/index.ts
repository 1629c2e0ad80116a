import { phonemeSubtype } from "@velmo/rules";
import { openOver } from "../../platform/pages/over";
import { fetchAhead, pageFile } from "../../platform/pages/pageFile";

export { default as MouthPicture } from "./MouthPicture.vue";

const load = () => import("./SoundPop.vue");

/** Whether this is one of the 44 sounds of the chart, which have pictures and films. */
export const hasFilm = (ipa: string) => Boolean(phonemeSubtype(ipa));

/** Once this was called, a film moves with the tap that asks for it. */
export const prepareFilms = () => fetchAhead(load);

/** Shows over any page how a sound is made, and says it: `@click="openSound('θ')"`. */
export async function openSound(sound: string) {
  const SoundPop = await pageFile(load);
  openOver(SoundPop, () => ({ sound }));
}
