let words: Intl.Segmenter | undefined;

/** Cuts a text where a line may end: "大名鼎鼎的" and "鼻子" stay whole, and no line begins with 的. */
export function phrasesOf(text: string) {
  // Some older browsers can't tell words apart; there a line ends anywhere.
  if (!/\p{Script=Han}{4}/u.test(text) || !("Segmenter" in Intl)) return [text];
  words ??= new Intl.Segmenter("zh", { granularity: "word" });
  const phrases: string[] = [];
  for (const { segment } of words.segment(text)) {
    const last = phrases.at(-1) ?? "";
    const beginsClause = /[，。？！；：、]$/.test(last) && /^[\p{L}\p{N}《“‘（]/u.test(segment);
    const isHeld = segment.length === 1 || last.length === 1 || /[《“‘（]$/.test(last);
    if (last && isHeld && !beginsClause) phrases[phrases.length - 1] += segment;
    else phrases.push(segment);
  }
  return phrases;
}
