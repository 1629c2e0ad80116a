/** What a Windows machine takes the bytes 0x80 to 0x9f for. Five of them mean nothing. */
const windows = "€\u0081‚ƒ„…†‡ˆ‰Š‹Œ\u008dŽ\u008f\u0090‘’“”•–—˜™š›œ\u009džŸ";
const misread = new RegExp(`[\\u0080-\\u00ff${windows}]+`, "g");

/** A run of signs as the Chinese that it was before somebody read its bytes wrongly; anything else stays as it is. */
function redecodeUtf8Run(run: string) {
  const bytes = Array.from(run, (sign) => {
    const at = windows.indexOf(sign);
    return at < 0 ? sign.charCodeAt(0) : 0x80 + at;
  });
  try {
    const text = new TextDecoder("utf-8", { fatal: true }).decode(Uint8Array.from(bytes));
    return /[\u3400-\u9fff\u3000-\u303f]/.test(text) ? text : run;
  } catch {
    return run;
  }
}

/** What was understood of a spoken answer, or nothing when it can't be read. */
export function repairTranscript(text: string): string | undefined {
  const repaired = text.replace(misread, redecodeUtf8Run);
  return /[\ufffd\u0080-\u009f]/.test(repaired) ? undefined : repaired;
}
