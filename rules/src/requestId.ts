/** The key of one answer, creation or claim; a retry of the same one carries it again, and it takes effect once. */
export function newRequestId(kind: string): string {
  const random = () => Math.random().toString(36).slice(2, 12);
  return `${kind}-${Date.now()}-${random()}${random()}`;
}
