/** What was stored under a key, or nothing when there is none that can be read. Check its form before you trust it. */
export function readStored<T = unknown>(key: string): T | undefined {
  try {
    return (JSON.parse(localStorage.getItem(key) ?? "null") as T | null) ?? undefined;
  } catch {
    return undefined;
  }
}

/** False when the browser's store is full or forbidden; the app goes on without. */
export function writeStored(key: string, value: unknown): boolean {
  try {
    localStorage.setItem(key, JSON.stringify(value));
    return true;
  } catch (error) {
    console.warn(`"${key}" can't be stored`, error);
    return false;
  }
}

export function removeStored(key: string) {
  try {
    localStorage.removeItem(key);
  } catch {
    // Nothing could be stored either.
  }
}

/** The same for what is over when the browser is closed; it survives a reload. */
export const session = {
  read<T = unknown>(key: string): T | undefined {
    try {
      return (JSON.parse(sessionStorage.getItem(key) ?? "null") as T | null) ?? undefined;
    } catch {
      return undefined;
    }
  },
  /** Nothing, or undefined, removes it. */
  write(key: string, value?: unknown) {
    try {
      if (value === undefined) sessionStorage.removeItem(key);
      else sessionStorage.setItem(key, JSON.stringify(value));
      return true;
    } catch {
      return false;
    }
  },
};

/** Tells of changes that another tab of this browser made; answers with how to stop it. */
export function onStoredElsewhere(key: string, changed: () => void) {
  const tell = (event: StorageEvent) => {
    if (event.key === key || event.key === null) changed();
  };
  addEventListener("storage", tell);
  return () => removeEventListener("storage", tell);
}

/** The keys that begin like this. */
export function storedKeys(beginning: string): string[] {
  try {
    return Object.keys(localStorage).filter((key) => key.startsWith(beginning));
  } catch {
    return [];
  }
}
