import type { Tokens } from "@velmo/protocol";

const tokenKey = "kToken.token";
type Kept = Partial<Tokens> & { userNo?: string };

function kept(): Kept {
  try {
    return (JSON.parse(localStorage.getItem(tokenKey) ?? "{}") ?? {}) as Kept;
  } catch {
    return {};
  }
}

export const accessToken = () => kept().accessToken ?? "";
export const isSignedIn = () => Boolean(kept().accessToken && kept().refreshToken);
/** Tells one learner from another; her token changes, this doesn't. Empty for a visitor. */
export const accountNumber = () => kept().userNo ?? "";
export function keepSession(tokens: Tokens, userNo: string) {
  localStorage.setItem(tokenKey, JSON.stringify({ ...tokens, userNo }));
}
