/** Codes that no service sends: whoever sits before this computer reads them out. Here they wait to be used. */
const waiting = new Map<string, { mobile: string; code: string; ends: number }>();

export function showCode(mobile: string, code: string, ends: number) {
  waiting.delete(mobile); // so that the newest stands last
  waiting.set(mobile, { mobile, code, ends });
}
export const hideCode = (mobile: string) => void waiting.delete(mobile);

/** The newest first. */
export function shownCodes(now = Date.now()) {
  for (const { mobile, ends } of waiting.values()) if (ends < now) hideCode(mobile);
  return [...waiting.values()].toReversed();
}
