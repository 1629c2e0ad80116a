/*
 * Checks the counting of a round by taking one through three sentences: one answered wrong and
 * then corrected, one passed over, one right.
 */
import { expect, test } from "vitest";
import { answerOnce, goOnTo, newRound } from "./round";

test("the first answer to a sentence counts, and one without an answer is skipped", () => {
  const round = newRound();
  answerOnce(round, false);
  answerOnce(round, true); // corrected
  goOnTo(round, 1);
  // Place 1 had no answer, so leaving it adds to `skipped`.
  goOnTo(round, 2);
  answerOnce(round, true);
  expect(round).toMatchObject({ place: 2, firstRight: 1, needsWork: 1, skipped: 1, answered: true });
});
