import { onShow } from "../platform/pages/hooks";
import { comeBack, getCurrentPage, navigateBack, navigateTo, pages, type Page } from "../platform/pages/stack";
import { links } from "./links";
import { accountNumber, hasToken } from "./session";
import type { Ways } from "./ways";

/** On top of what the learner sees, so that she comes back to it. Calls that fail together open one. */
export async function openLoginPage() {
  if (getCurrentPage()?.path !== links.login()) await navigateTo(links.login());
}

/** What a visitor wanted when she was asked to sign in, and the login page that she got instead. */
let wish: { run: () => unknown; isChange: boolean; login: Page } | undefined;

/** Does it, or lets a visitor sign in first and then does it. Who goes back without signing in has thought better of it. */
export async function whenSignedIn(run: () => unknown, isChange = false) {
  if (hasToken()) return run();
  await openLoginPage();
  const login = getCurrentPage();
  wish = login?.path === links.login() ? { run, isChange, login } : undefined;
}

/**
 * The server sends her to the login; she comes back to where she was, with all that she had written there. Who has
 * turned back from it goes there again only by a tap of hers, not whenever a page loads.
 */
async function signIn() {
  const page = getCurrentPage();
  const hasTurnedBack = wish && !pages.includes(wish.login);
  if (hasTurnedBack && page && page.usedAt < page.shownAt) return;
  await openLoginPage();
  const login = getCurrentPage();
  if (wish?.login !== login && login?.path === links.login()) wish = { run: () => undefined, isChange: false, login };
}

/** She is signed in: back to where she was asked to, and on with what she wanted. False when there was nothing. */
export async function goOnWithWish() {
  const mine = wish;
  wish = undefined;
  if (!mine || mine.login !== getCurrentPage()) return false;
  // The page below loads anew when it is shown, and finds the change made. What opens another page opens it from there.
  if (mine.isChange) await mine.run();
  await comeBack();
  if (!mine.isChange) await mine.run();
  return true;
}

/** A visitor has signed in and comes back to this page: what she had loaded has gone, for it wasn't hers. */
export function onSignedIn(run: () => unknown) {
  let whose = accountNumber();
  onShow(() => {
    if (whose === accountNumber()) return undefined;
    whose = accountNumber();
    return run();
  });
}

/** What calls and loads ask of the page stack. */
export const pageWays: Partial<Ways> = {
  back: () => navigateBack(),
  signIn,
  whenSignedIn,
};
