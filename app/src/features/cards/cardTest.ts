/** Which cards are spelled, and where it begins: what stands in the address of the card practice. */
export function cardTest(shown: readonly { id: number }[], chosen: ReadonlySet<number>, isFiltered: boolean) {
  const all = shown.map(({ id }) => id);
  const picked = all.filter((id) => chosen.has(id));
  if (isFiltered) return { cardIds: all.join(), cardId: picked[0] ?? 0 };
  if (picked.length > 1) return { cardIds: picked.join(), cardId: 0 };
  return { cardIds: [...picked, ...all].join(), cardId: picked[0] ?? 0 };
}
