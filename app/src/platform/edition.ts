import { voiceEdition } from "@velmo/rules";

const isSpoken = /^\/(?:pronounce|ability|appapi\/voice|voice|zuzozaz|resource\/zuzozaz|client-assets)\//;

/** The address of what the server speaks, as its voice sounds today: phones keep for a week what they have heard. */
export const asNow = (address: string) =>
  isSpoken.test(address) ? `${address}${address.includes("?") ? "&" : "?"}edition=${voiceEdition}` : address;
