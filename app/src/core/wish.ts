/** Fields whose last wish is on its way to the server. */
const underWay = new WeakMap<object, Set<PropertyKey>>();

/**
 * A switch that answers the finger at once: the record takes the value, and the server hears of it. However fast it is
 * tapped, one wish goes out after the other, the last one wins, and a refusal puts back what the server has.
 */
export async function wish<R extends object, Field extends keyof R>(
  record: R,
  field: Field,
  value: R[Field],
  store: (value: R[Field]) => Promise<unknown>,
) {
  let stored = record[field];
  record[field] = value;
  const fields = underWay.get(record) ?? new Set();
  if (fields.has(field)) return;
  underWay.set(record, fields.add(field));
  try {
    while (record[field] !== stored) {
      const wished = record[field];
      await store(wished);
      stored = wished;
    }
  } catch (error) {
    record[field] = stored;
    throw error;
  } finally {
    fields.delete(field);
  }
}
