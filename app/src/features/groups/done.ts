import { showToast } from "../../platform/dialogs";

/** The server answers a change with a number: above 0 it was made. Tells her, and says whether it was. */
export function tellDone(count: number, done: string, refused: string) {
  showToast(count > 0 ? done : refused);
  return count > 0;
}
