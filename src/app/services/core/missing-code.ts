import { ErrorHandler, computed, signal } from '@angular/core';

/** How Chrome and Firefox, Safari, and Angular for a `@defer` block word a failed `import()`. */
const FAILED_IMPORT = /dynamically imported module|Importing a module script failed|NG0750/;

/** What each failure of `fetchCode` was to fetch. */
const wanted = new WeakMap<object, string>();
const missing = signal<readonly string[]>([]);

/**
 * Whether a part of the app could not be fetched and hasn't come since. Many browsers never ask for that part again,
 * and after a new release it is gone, so the root view offers a reload. It doesn't reload unasked: that would end a
 * lesson.
 */
export const isCodeMissing = computed(() => missing().length > 0);

/** Takes the offer back until something else fails. */
export function forgetMissingCode(): void {
  missing.set([]);
}

/** Runs an `import()` that may be tried again. What comes in the end is no longer missing. */
export async function fetchCode<Code>(fetch: () => Promise<Code>): Promise<Code> {
  // The text of the function names the file, so that every place that fetches it counts as one.
  const part = String(fetch);
  try {
    const code = await fetch();
    missing.update((parts) => (parts.includes(part) ? parts.filter((other) => other !== part) : parts));
    return code;
  } catch (failure) {
    if (failure instanceof Error) wanted.set(failure, part);
    throw failure;
  }
}

/** For the failure of work that nobody waits for and that fetches code first. */
export function noteFailure(failure: unknown): void {
  const part = (failure instanceof Error && wanted.get(failure)) || String(failure);
  if (FAILED_IMPORT.test(String(failure))) missing.update((parts) => [...parts, part]);
  console.warn(failure);
}

/** Gets what nobody has caught, and with that every page, modal or message whose code did not arrive. */
export class AppErrorHandler extends ErrorHandler {
  override handleError(error: unknown): void {
    if (FAILED_IMPORT.test(String(error))) noteFailure(error);
    else super.handleError(error);
  }
}
