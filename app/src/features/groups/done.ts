import { showToast } from "../../platform/dialogs";

let changes = 0;
/** A list that was loaded before the last of them is out of date. */
export const changesMade = () => changes;

/** The server answers a change with a number: above 0 it was made. Tells her, and says whether it was. */
export function tellDone(count: number, done: string, refused: string) {
  showToast(count > 0 ? done : refused);
  if (count > 0) changes++;
  return count > 0;
}
