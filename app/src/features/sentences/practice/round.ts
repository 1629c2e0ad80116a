/** How far a round through sentences has come. The first answer to each sentence counts. */
export type Round = {
  place: number;
  firstRight: number;
  needsWork: number;
  /** Left without an answer. */
  skipped: number;
  answered: boolean;
  /** What was asked is done, if only with the hint. */
  settled: boolean;
  isHinted: boolean;
};

const unanswered = { answered: false, settled: false, isHinted: false };
export const newRound = (place = 0): Round => ({ place, firstRight: 0, needsWork: 0, skipped: 0, ...unanswered });

/** False when the sentence had its answer already. */
export function answerOnce(round: Round, isRight: boolean) {
  if (round.answered) return false;
  round.answered = true;
  if (isRight) round.firstRight++;
  else round.needsWork++;
  return true;
}

/** On to another sentence. */
export function goOnTo(round: Round, place: number) {
  if (!round.answered) round.skipped++;
  Object.assign(round, unanswered, { place });
}
