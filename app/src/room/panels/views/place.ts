import { ref, watch } from "vue";
import { company, picture } from "../../page";

/** Him, the garden door, or the whole room. */
export type Place = "duck" | "door" | "room";
export const place = ref<Place>("duck");

/** Asked again, it undoes her turning. */
export function showPlace(to: Place) {
  place.value = to;
  void picture.value?.look(to === "room" && company.value.host ? "friend" : to);
}

// With friends everybody is seen, and he again when they have gone.
watch(
  () => !!company.value.host || !!company.value.guests?.length,
  (isCrowded) => (place.value = isCrowded ? "room" : "duck"),
);
