import { createEvents } from "../platform/events";

export type FavoriteSentenceChange = {
  /** Without it a film's line is meant. */
  contentType?: "VIDEO" | "READING" | "THEME_EPISODE" | "CHAPTER_SENTENCE";
  videoId: string;
  sentenceMd5: string;
  sentenceIndex: number;
  articleUid?: string;
  bodyVersion?: number;
  sentenceUid?: string;
  favoriteFlag: number;
};

/** What the whole app may want to hear of, and what comes with it. */
export type AppEvents = {
  /** A sentence is kept, or no longer: whatever page lies below shows the same. */
  "youtube-sentence-favorite-changed": FavoriteSentenceChange;
  /** She has starred a word, or said how well she knows it, on whatever page or card. */
  wordMarked: { word: string } & ({ collect: boolean } | { familiarity: number });
  /** A learner has signed in; pages that were open before load anew. */
  onLoginSuccess: void;
};
export const appEvents = createEvents<AppEvents>();
