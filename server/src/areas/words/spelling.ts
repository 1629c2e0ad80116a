/** How many slips make one spelling of the other: a letter too many, missing, wrong, or two that changed places. */
function distance(a: string, b: string) {
  let before: number[] = [];
  let last = Array.from({ length: b.length + 1 }, (_, at) => at);
  for (let i = 1; i <= a.length; i++) {
    const row = [i];
    for (let j = 1; j <= b.length; j++) {
      const same = a[i - 1] === b[j - 1];
      row[j] = Math.min(last[j]! + 1, row[j - 1]! + 1, last[j - 1]! + (same ? 0 : 1));
      if (i > 1 && j > 1 && a[i - 1] === b[j - 2] && a[i - 2] === b[j - 1])
        row[j] = Math.min(row[j]!, before[j - 2]! + 1);
    }
    before = last;
    last = row;
  }
  return last[b.length]!;
}

const slipsAllowed = (typed: string) => (typed.length < 4 ? 0 : typed.length < 7 ? 1 : 2);

/**
 * The words that somebody may have meant who typed `typed`, the likeliest first: those that books teach. Few go wrong with
 * the first letter. `form` is how a word is written in a sentence: "stoped" means "stop".
 */
export function nearest<Word extends { word: string; form?: string; taught?: boolean }>(words: Word[], typed: string) {
  return words
    .map((meant) => {
      const word = (meant.form ?? meant.word).toLowerCase();
      const swappedOrDoubled = haveSameLetters(word, typed) || undoubled(word) === undoubled(typed);
      const doubts = (swappedOrDoubled ? 0 : 1) + (word[0] === typed[0] ? 0 : 1) + (meant.form ? 1 : 0);
      return { meant, slips: distance(word, typed), doubts, isRare: meant.taught ? 0 : 1 };
    })
    .filter(({ meant, slips }) => slips <= slipsAllowed(typed) || (slips === 1 && haveSameLetters(meant.word, typed)))
    .toSorted((a, b) => a.slips - b.slips || a.doubts + a.isRare - b.doubts - b.isRare || a.doubts - b.doubts)
    .map(({ meant }) => meant);
}

const undoubled = (word: string) => word.replace(/([a-z])\1/g, "$1");
const lettersOf = (word: string) => word.toLowerCase().match(/[a-z]/g)?.toSorted().join("");
export const haveSameLetters = (one: string, other: string) => lettersOf(one) === lettersOf(other);

/** "techaer" for "teacher": a text with up to two neighbours swapped, one pair after the other. */
export function withSwaps(typed: string) {
  const swaps = (text: string) =>
    Array.from(
      { length: text.length - 1 },
      (_, at) => text.slice(0, at) + text[at + 1] + text[at] + text.slice(at + 2),
    );
  if (typed.length < 3 || typed.length > 16) return [];
  const once = swaps(typed);
  return [...new Set([...once, ...once.flatMap(swaps)])];
}
