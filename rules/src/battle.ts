/** What a hit takes, by the number of right answers in quick succession: 1, 2, then 6, 8, 10 … */
export const damageOf = (combo: number) => (combo > 2 ? 2 * combo : combo);

/** How much a monster of this level can take. */
export const healthOf = (level: number) => 2 * level;

/** With fewer answers nobody can beat it, however quick she is. */
export function fewestAnswers(level: number): number {
  let answers = 0;
  for (let taken = 0; taken < healthOf(level); taken += damageOf(answers)) answers++;
  return answers;
}
