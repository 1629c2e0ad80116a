/** In the order that a learner climbs them. The codes are the server's, and they jump. */
export const familiarities = [
  { code: 1, label: "不熟" },
  { code: 3, label: "半熟" },
  { code: 4, label: "较熟" },
  { code: 2, label: "很熟" },
] as const;

/** How far up a word has come; an unmarked one stands below the first step. */
export function stepOf(code: number) {
  return familiarities.findIndex((step) => step.code === code);
}
