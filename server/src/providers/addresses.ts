/** Where the app hears a word or a sentence in British or American English. */
export const soundAddress = (word: string, accent: "uk" | "us") =>
  `/pronounce/base?word=${encodeURIComponent(word)}&type=${accent === "uk" ? 1 : 2}`;

export const chineseAddress = (text: string) => `/voice/chinese?text=${encodeURIComponent(text)}`;
