import { watch } from "vue";
import { company, picture, place, type Place } from "../../page";

/** Asked again, it undoes her turning. */
export function showPlace(to: Place) {
  place.value = to;
  void picture.value?.look(to === "room" && company.value.host ? "friend" : to);
}

/** With friends everybody is seen, and he again when they have gone. */
export const usualPlace = (): Place => (company.value.host || company.value.guests?.length ? "room" : "duck");
watch(usualPlace, (usual) => (place.value = usual));
