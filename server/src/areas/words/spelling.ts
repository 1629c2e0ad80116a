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

/** The words that somebody may have meant who typed `typed`, the likeliest first. Few go wrong with the first letter. */
export function nearest<Word extends { word: string }>(words: Word[], typed: string) {
  return words
    .map((meant) => {
      const word = meant.word.toLowerCase();
      const sameLetters = lettersOf(word) === lettersOf(typed);
      return { meant, slips: distance(word, typed), doubts: sameLetters ? 0 : word[0] === typed[0] ? 1 : 2 };
    })
    .filter(({ slips }) => slips <= slipsAllowed(typed))
    .toSorted((a, b) => a.slips - b.slips || a.doubts - b.doubts)
    .map(({ meant }) => meant);
}

const lettersOf = (word: string) => word.match(/[a-z]/g)?.toSorted().join("");
