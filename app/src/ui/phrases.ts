let words: Intl.Segmenter | undefined;
const endsClause = /[，。？！；：、·]$/;

/** Cuts a text where a line may end: "大名鼎鼎的鼻子" stays whole, no line begins with 的, and the last one has more than a mark. */
export function phrasesOf(text: string) {
  // Some older browsers can't tell words apart; there a line ends anywhere.
  if (!/\p{Script=Han}{4}/u.test(text) || !("Segmenter" in Intl)) return [text];
  words ??= new Intl.Segmenter("zh", { granularity: "word" });
  const phrases: string[] = [];
  for (const { segment } of words.segment(text)) {
    const last = phrases.at(-1) ?? "";
    const beginsClause = endsClause.test(last) && /^[\p{L}\p{N}《“‘（]/u.test(segment);
    // A row of short words is cut as well, or it would end wherever the line does.
    const isFull = last.length > 3 && /^\p{Script=Han}$/u.test(segment) && !/^[的了着过吗呢吧啊们]$/.test(segment);
    const isHeld = (segment.length === 1 && !isFull) || last.length === 1 || /[《“‘（]$/.test(last);
    if (last && isHeld && !beginsClause) phrases[phrases.length - 1] += segment;
    else phrases.push(segment);
  }
  if (phrases.at(-1)!.length < 3 && !endsClause.test(phrases.at(-2) ?? "·")) phrases.push(phrases.splice(-2).join(""));
  return phrases;
}
