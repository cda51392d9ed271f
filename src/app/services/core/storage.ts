/** What a full or blocked storage did not take. It holds for this run; null stands for a removal. */
const unsaved = new Map<string, string | null>();

export function readStored(key: string): string | null {
  try {
    return unsaved.has(key) ? (unsaved.get(key) ?? null) : localStorage.getItem(key);
  } catch {
    return null;
  }
}

/** Null removes the item. */
export function store(key: string, value: string | null): void {
  try {
    if (value === null) localStorage.removeItem(key);
    else localStorage.setItem(key, value);
    unsaved.delete(key);
  } catch {
    // The next start must not find the outdated value, which may be an earlier user's login.
    if (value !== null) store(key, null);
    unsaved.set(key, value);
  }
}

/** Also of what was removed in this run. */
export function storedNames(): string[] {
  const names = [...unsaved.keys()];
  try {
    return [...new Set([...names, ...Object.keys(localStorage)])];
  } catch {
    return names;
  }
}
