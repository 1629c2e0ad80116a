/** What a learner types for what a dictionary prints: "高" for "高的", "慢" for "（钟）慢", "高兴" for "很高兴". */
export const plainSense = (sense: string) =>
  sense
    .replace(/[（(][^（）()]*[）)]/g, "")
    .trim()
    .replace(/^很(?=.)/u, "")
    .replace(/(?<=.)[的地]$/u, "");

/** Its senses, the first first: "adj. 高的；大的 n. 高处" has three. */
const sensesIn = (meanings: string) =>
  meanings.split(/[；，、\s]+|(?<![a-z])[a-z]+\./).flatMap((sense) => plainSense(sense) || []);

export type Meant = { word: string; meanings: string; taught: boolean; place: number };

/**
 * How well a word answers a Chinese text: it means just that, it means something near, one of its senses begins with the
 * text or has it inside. Then taught words go first, those whose first senses say it, and those that books teach early.
 */
export function answerTo(text: string, alike: string[]) {
  const near = [...alike, `使${text}`, `变${text}`, `变得${text}`];
  return ({ word, meanings, taught, place }: Meant) => {
    const senses = sensesIn(meanings);
    const exact = senses.indexOf(text);
    const nearest = Math.min(...near.map((other) => senses.indexOf(other)).filter((at) => at >= 0));
    const kind =
      exact >= 0
        ? 0
        : nearest < Infinity
          ? 1
          : senses.some((sense) => sense.startsWith(text))
            ? 2
            : meanings.includes(text)
              ? 3
              : 4;
    const sense = exact >= 0 ? exact : nearest < Infinity ? nearest : 0;
    return [kind, taught ? 0 : 1, Math.min(sense, 4), / /.test(word) ? 1 : 0, place];
  };
}
