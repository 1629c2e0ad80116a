import { Hitch } from "../platform/hitch";
import { ways } from "./ways";

/**
 * For what the learner can do without: `.catch(noteMistake)`. A call that failed is nobody's mistake and stays unsaid;
 * anything else is ours, and is heard.
 */
export function noteMistake(error: unknown): undefined {
  if (!(error instanceof Hitch)) ways.hearMistake(error);
}

/** What went wrong, as the learner reads it. `otherwise` stands for our own mistakes, about which she can do nothing. */
export function sentenceOf(error: unknown, otherwise = "操作未完成，请重试") {
  noteMistake(error);
  return (error instanceof Hitch && error.message) || otherwise;
}

/** What Vue doesn't hear of: a timer, a listener, a promise that nobody waits for. `fail` is the page's last edge. */
export function hearTheRest(fail: (error: unknown) => void) {
  addEventListener("unhandledrejection", (event) => {
    fail(event.reason);
    if (event.reason instanceof Hitch) event.preventDefault(); // she has been told
  });
  // Without an error it is a remark of the browser's own.
  addEventListener("error", ({ error }) => error && fail(error));
}
