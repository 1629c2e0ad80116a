/** From 2 to 4 options a question; anything else means 4. */
export function normalizeChoiceCount(value: unknown): number {
  const count = value === null || value === "" || Array.isArray(value) ? NaN : Number(value);
  return Number.isInteger(count) && count >= 2 && count <= 4 ? count : 4;
}

/** Two options with one key look the same to the learner. */
export function getChoiceKey(choice: unknown): string {
  if (choice === null || typeof choice !== "object") return `${typeof choice}:${String(choice)}`;
  if ("answer" in choice) return `answer:${String(choice.answer)}`;
  const { word, showTitle, desc } = choice as { word?: unknown; showTitle?: unknown; desc?: unknown };
  return `choice:${[word, showTitle, desc].map((part) => String(part ?? "")).join("\0")}`;
}

export function dedupeChoices<T>(choices: readonly T[], taken: Iterable<string> = []): T[] {
  const seen = new Set(taken);
  return choices.filter((choice) => {
    const key = getChoiceKey(choice);
    return !seen.has(key) && seen.add(key);
  });
}

/** A shuffled copy (Fisher–Yates); `random` gives numbers from 0 up to, but not including, 1. */
export function shuffleWith<T>(list: readonly T[], random: () => number = Math.random): T[] {
  const shuffled = [...list];
  for (let last = shuffled.length - 1; last > 0; last--) {
    const other = Math.floor(random() * (last + 1));
    [shuffled[last], shuffled[other]] = [shuffled[other]!, shuffled[last]!];
  }
  return shuffled;
}

/** The options of one question: the right one, if any is, among others that don't look like it. */
export function pickChoiceOptions<T>(
  options: readonly T[],
  count: unknown,
  isCorrect?: (option: T) => boolean,
  random: () => number = Math.random,
): T[] {
  const wanted = normalizeChoiceCount(count);
  const at = isCorrect ? options.findIndex(isCorrect) : -1;
  if (at < 0) return shuffleWith(dedupeChoices(options), random).slice(0, wanted);
  const correct = options[at]!;
  const others = dedupeChoices(
    options.filter((option) => !isCorrect!(option)),
    [getChoiceKey(correct)],
  );
  return shuffleWith([correct, ...shuffleWith(others, random).slice(0, wanted - 1)], random);
}
