/** What a full or blocked storage did not take. It holds for this run; null stands for a removal. */
const unsaved = new Map<string, string | null>();

/** For good, or until the tab is closed: a reload keeps both. */
type Place = 'localStorage' | 'sessionStorage';

export function readStored(key: string, place: Place = 'localStorage'): string | null {
  try {
    return unsaved.has(key) ? (unsaved.get(key) ?? null) : window[place].getItem(key);
  } catch {
    return null;
  }
}

/** Null removes the item. */
export function store(key: string, value: string | null, place: Place = 'localStorage'): void {
  try {
    if (value === null) window[place].removeItem(key);
    else window[place].setItem(key, value);
    unsaved.delete(key);
  } catch {
    // The next start must not find the outdated value, which may be an earlier user's login.
    if (value !== null) store(key, null, place);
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
