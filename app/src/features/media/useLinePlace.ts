import { ref, watch } from "vue";
import { learnerKey } from "../../core/kept";
import type { MediaPracticeQuery } from "../../core/links";
import { pageQuery, usePage } from "../../platform/pages/hooks";
import { readStored, writeStored } from "../../platform/storage";

type Place = { visit: number; place: number };

/** Which line is practised, by its place. It begins with the one that the address names; a reload leaves it as it was. */
export function useLinePlace() {
  const { key: visit } = usePage();
  const { sentenceId } = pageQuery<MediaPracticeQuery>();
  const shelf = learnerKey("practised-line");
  const place = ref(0);
  watch(place, (now) => writeStored(shelf, { visit, place: now } satisfies Place));

  /** Once its lines are there. */
  function begin(lines: readonly { sentenceIndex: number; sentenceMd5: string }[]) {
    const kept = readStored<Place>(shelf);
    const asked = lines.findIndex(
      ({ sentenceIndex, sentenceMd5 }) => sentenceId === String(sentenceIndex) || sentenceId === sentenceMd5,
    );
    place.value = kept?.visit === visit && lines[kept.place] ? kept.place : Math.max(0, asked);
  }
  return { place, begin };
}
