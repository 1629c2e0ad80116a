/** One word of a sentence that can be tapped: shown with its punctuation, looked up without. */
export type LookupToken = { displayText: string; lookupText: string };

const edge = /^[\s!-/:-@[-`{-~，。！？；：、“”‘’（）【】〔〕《》〈〉「」『』…—·￥]$/u;
export const isPunctuationOrSpace = (character: string) => edge.test(character);

/** Only the ends: the apostrophe of "don't" stays. */
export function trimPunctuation(value: unknown): string {
  const characters = Array.from(String(value ?? ""));
  const first = characters.findIndex((character) => !isPunctuationOrSpace(character));
  const last = characters.findLastIndex((character) => !isPunctuationOrSpace(character));
  return first < 0 ? "" : characters.slice(first, last + 1).join("");
}

/** A piece of punctuation that stands alone joins the word before it, or the first word if there is none. */
export function splitLookupTokens(sentence: unknown): LookupToken[] {
  const tokens: LookupToken[] = [];
  let waiting = "";
  for (const piece of String(sentence ?? "").split(/\s+/u)) {
    const lookupText = trimPunctuation(piece);
    if (lookupText) {
      tokens.push({ displayText: waiting + piece, lookupText });
      waiting = "";
    } else if (tokens.length > 0) tokens.at(-1)!.displayText += piece;
    else waiting += piece;
  }
  if (waiting) tokens.push({ displayText: waiting, lookupText: "" });
  return tokens;
}
