/** The names on the app-wide event channel. */
export const AppEvents = {
  /** A learner has signed in; pages that were open before load anew. */
  ON_LOGIN_SUCCESS: "onLoginSuccess",
} as const;
