import { ApiError } from "../../core/ApiError";
import { showToast } from "../../platform/dialogs";

/** Why the server won't, in its own words; a lost network in ours. */
export function tellFailure(error: unknown, otherwise: string) {
  if (!(error instanceof ApiError)) console.error(error);
  showToast(error instanceof ApiError && error.isRefusal ? error.message : otherwise);
}
