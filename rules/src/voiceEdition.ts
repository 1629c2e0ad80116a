/**
 * Raise it when the same text sounds otherwise than before. It stands in the addresses of all recordings that the server
 * makes, so that phones ask anew, and names the folder where the server keeps them.
 */
export const voiceEdition = 12;
