import { h, inject, type FunctionalComponent } from "vue";
import { placesKey, type Place } from "./places";

/** Whatever a panel has put into that place; nothing when none has. */
const PanelPlace: FunctionalComponent<{ name: Place }> = ({ name }) => {
  const panel = inject(placesKey)!.at(name);
  return panel && h(panel);
};
PanelPlace.props = ["name"];
export default PanelPlace;
