/** The words that a lesson can be about, each once, in the spelling that came first. */
export function cleanTargetWords(list: readonly (string | { word: string })[]): string[] {
  const words = new Map<string, string>();
  for (const entry of list) {
    const word = (typeof entry === "string" ? entry : entry.word).trim();
    if (/^[a-z][a-z '-]{0,59}$/i.test(word) && !words.has(word.toLowerCase())) words.set(word.toLowerCase(), word);
  }
  return [...words.values()];
}
