import { ErrorHandler, signal } from '@angular/core';

/** How Chrome and Firefox, Safari, and Angular for a `@defer` block word a failed `import()`. */
const FAILED_IMPORT = /dynamically imported module|Importing a module script failed|NG0750/;

/**
 * Whether a part of the app could not be fetched. Many browsers never ask for that part again, and after a new
 * release it is gone, so the root view offers a reload. It doesn't reload unasked: that would end a lesson.
 */
export const isCodeMissing = signal(false);

/** For the failure of work that nobody waits for and that fetches code first. */
export function noteFailure(failure: unknown): void {
  if (FAILED_IMPORT.test(String(failure))) isCodeMissing.set(true);
  console.warn(failure);
}

/** Gets what nobody has caught, and with that every page, modal or message whose code did not arrive. */
export class AppErrorHandler extends ErrorHandler {
  override handleError(error: unknown): void {
    if (FAILED_IMPORT.test(String(error))) noteFailure(error);
    else super.handleError(error);
  }
}
