/**
 * Asks for each thing once, however often it is wanted meanwhile. The longest unused is forgotten first, and a failure
 * at once, so that the next try asks again.
 */
export function remember<Key, Value>(ask: (key: Key) => Promise<Value>, most: number) {
  const known = new Map<Key, Promise<Value>>();
  function get(key: Key) {
    const value = known.get(key) ?? ask(key);
    known.delete(key);
    known.set(key, value);
    if (known.size > most) known.delete(known.keys().next().value!);
    value.catch(() => known.get(key) === value && known.delete(key));
    return value;
  }
  return { get, forget: (key: Key) => known.delete(key), clear: () => known.clear() };
}
