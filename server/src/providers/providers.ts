/** What needs an engine stands behind a small interface; an offline engine is the default, an outside service a setting. */
export type Voice = {
  /** Speech as MP3. "cn" speaks Chinese; an accent that the engine lacks gives undefined. */
  speak(text: string, accent: "uk" | "us" | "cn"): Promise<Buffer | undefined>;
};

export type TextReader = {
  /** English words in a photo, in reading order; an empty list when there are none. */
  wordsIn(picture: Buffer): Promise<string[]>;
};

export type Providers = { voice: Voice; textReader: TextReader };
