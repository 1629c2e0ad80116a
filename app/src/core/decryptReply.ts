import { ecb } from "@noble/ciphers/aes.js";
import { served } from "./served";

const responseKey = new TextEncoder().encode(served("reply-key", "9f03d7b52e0a4f17"));

/** The server may send its replies as Base64 of AES-128 in ECB mode. */
export function decryptReply(base64: string): string {
  const bytes = Uint8Array.from(atob(base64.trim()), (character) => character.charCodeAt(0));
  return new TextDecoder().decode(ecb(responseKey).decrypt(bytes));
}
