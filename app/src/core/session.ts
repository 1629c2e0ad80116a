import type { Tokens } from "@velmo/protocol";
import { shallowRef } from "vue";
import { onStoredElsewhere, readStored, removeStored, storedKeys, writeStored } from "../platform/storage";

const tokenKey = "kToken.token";
type TokenRecord = Partial<Tokens> & { userNo?: string };

const stored = () => readStored<TokenRecord>(tokenKey) ?? {};
const session = shallowRef(stored());
onStoredElsewhere(tokenKey, () => {
  const learner = accountNumber();
  session.value = stored();
  // Another tab has signed somebody else in, or her out: nothing of hers may stay on this screen.
  if (learner !== accountNumber()) location.reload();
});

export const accessToken = () => session.value.accessToken ?? "";
export const refreshToken = () => session.value.refreshToken ?? "";
export const hasToken = () => Boolean(accessToken() && refreshToken());
/** Tells one learner from another; her token changes, this doesn't. Empty for a visitor. */
export const accountNumber = () => session.value.userNo ?? "";

/** What another tab has kept meanwhile for the same learner; the browser tells of it only a moment later. */
export function takeNewerToken() {
  const newest = stored();
  if (newest.userNo === accountNumber()) session.value = newest;
  return accessToken();
}

export function saveToken(tokens: Tokens, userNo: string) {
  session.value = { accessToken: tokens.accessToken, refreshToken: tokens.refreshToken, userNo };
  writeStored(tokenKey, session.value);
}

/** The storage key of something that the phone forgets when she signs out. */
export const privateKey = (name: string) => `private:${accountNumber()}:${name}`;

export function clearToken() {
  storedKeys(privateKey("")).forEach(removeStored);
  session.value = {};
  removeStored(tokenKey);
}
