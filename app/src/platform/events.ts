type Listener<Value> = (value: Value) => void;

/** A channel through the whole app. `Names` says what each event carries, so both ends agree. */
export function createEvents<Names extends object>() {
  const listeners: { [Name in keyof Names]?: Set<Listener<Names[Name]>> } = {};

  function off<Name extends keyof Names>(name: Name, run: Listener<Names[Name]>) {
    listeners[name]?.delete(run);
  }
  /** Answers with how to stop it. */
  function on<Name extends keyof Names>(name: Name, run: Listener<Names[Name]>) {
    (listeners[name] ??= new Set()).add(run);
    return () => off(name, run);
  }
  function emit<Name extends keyof Names>(name: Name, ...[value]: Names[Name] extends void ? [] : [Names[Name]]) {
    for (const run of [...(listeners[name] ?? [])]) run(value as Names[Name]);
  }
  return { on, off, emit };
}
