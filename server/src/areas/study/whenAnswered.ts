/** A long holiday away from the class's server. */
const longestWaitMs = 100 * 86_400_000;

/**
 * When an answer was given that reached us at `now`. Answers wait on a phone without a network, some past midnight.
 * Both other times are by the phone's clock, which may be wrong: only how long the answer waited is taken from them.
 * A wait that can't be true says nothing, and the answer counts as given now.
 */
export function whenAnswered(answeredAt: number | undefined, sentAt: string | string[] | undefined, now: Date) {
  const waitedMs = Number(sentAt) - (answeredAt ?? NaN);
  return waitedMs >= 0 && waitedMs <= longestWaitMs ? new Date(now.getTime() - waitedMs) : now;
}
