const doubleTapMs = 260;

/** Knows the second of two quick taps on a line by when the finger came: a busy phone hears of both late. */
export function createSecondTap() {
  let cameAt: number | undefined;
  let last = { line: -1, at: 0 };
  return {
    /** For whatever the lines lie in, before they hear of the tap. */
    comes({ isTrusted, timeStamp }: Event) {
      if (isTrusted) cameAt = timeStamp;
    },
    isSecond(line: number) {
      const at = cameAt ?? performance.now(); // the keyboard taps without a finger
      cameAt = undefined;
      const isSecond = last.line === line && at - last.at < doubleTapMs;
      last = isSecond ? { line: -1, at: 0 } : { line, at };
      return isSecond;
    },
  };
}
