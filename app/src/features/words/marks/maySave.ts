import { openLoginPage } from "../../../core/signedIn";
import { hasToken } from "../../../core/session";
import { inviteToSignIn } from "../../../ui/exitGuard";

/** For what is kept with an account: a visitor is asked kindly, and may go on reading. */
export async function maySave() {
  if (hasToken()) return true;
  if (await inviteToSignIn()) await openLoginPage();
  return false;
}
