/** What calls and loads ask of the page that they stand on. */
export type Ways = {
  /** Leaves what can't be shown. */
  back: () => unknown;
  /** Shows the login over what she sees, and brings her back there. */
  signIn: () => Promise<unknown>;
  /** Does it, or lets a visitor sign in first and then does it. */
  whenSignedIn: (run: () => unknown) => unknown;
  /** The server doesn't know what this app asks for. */
  lookForNewer: () => unknown;
  /** Something went wrong that is our own mistake. */
  hearMistake: (error: unknown) => void;
};

/** The app hands in the ways of its page stack, and the pet's room, which has none, those of its own. */
export const ways: Ways = {
  back: () => undefined,
  signIn: () => Promise.resolve(),
  whenSignedIn: (run) => run(),
  lookForNewer: () => undefined,
  hearMistake: (error) => console.error(error),
};
export const setWays = (own: Partial<Ways>) => Object.assign(ways, own);
