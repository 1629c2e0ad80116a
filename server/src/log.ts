import { pino } from "pino";

type Failure = Error & { code?: unknown; cause?: unknown };

/** What went wrong and where. A failed query also names its values, and those belong to the learner; its cause doesn't. */
function failureOf(error: Failure) {
  const { name, message, code, stack = "" } = (error.cause ?? error) as Failure;
  const places = stack.split("\n").filter((line) => /^\s+at /.test(line));
  return { name, code, message, at: places.slice(0, 8).map((line) => line.trim().slice(3)) };
}

/** On a full disk everything fails, and a log of that would need more room than there is. */
export class Flood {
  private begin = -Infinity;
  private written = 0;
  private left = 0;
  private readonly most: number;
  constructor(mostAMinute: number) {
    this.most = mostAMinute;
  }

  /** Whether one more may be written, and how many were left out since the last one. */
  next(now = Date.now()) {
    if (now - this.begin >= 60_000) Object.assign(this, { begin: now, written: 0 });
    if (++this.written > this.most) {
      this.left++;
      return undefined;
    }
    const leftOut = this.left;
    this.left = 0;
    return leftOut;
  }
}
const failures = new Flood(60);

/**
 * What whoever runs the server should hear of, a JSON object a line: docs/running.md says how to read it. Neither what
 * learners send nor what they are called belongs in here.
 */
export const log = pino(
  {
    level: process.env.LOG_LEVEL || "warn",
    base: undefined,
    timestamp: pino.stdTimeFunctions.isoTime,
    formatters: { level: (level) => ({ level }) },
    serializers: { err: failureOf },
    hooks: {
      logMethod(given, write, level) {
        const leftOut = level >= pino.levels.values.warn! ? failures.next() : 0;
        if (leftOut === undefined) return;
        if (leftOut) write.call(this, `${leftOut} failures were left out before this one`);
        write.apply(this, given);
      },
    },
  },
  // The console goes on when nothing more can be written.
  { write: (line) => console.error(line.trimEnd()) },
);
