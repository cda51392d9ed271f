import { Injector, computed, inject, runInInjectionContext, untracked, type Signal } from '@angular/core';
import { parseString, type Maybe } from '@/basics/values';
import { whileShown } from '@/shared/screen/while-shown';
import type { Profile } from './profile';

/** What a profile page is opened with. */
export interface ProfileData {
  userId?: Maybe<string>;
  /** On an answerer's profile the identity to sign, on an asker's the signing to answer. */
  answererId?: Maybe<string>;
}

/**
 * The profile that a page's `data` names, loaded whenever the page comes on screen. A page that is already there is
 * used again for another query, and then gets a new profile.
 */
export function shownProfile<Kind extends Profile>(
  kind: new (userId: string, answererId: string) => Kind,
  data: Signal<ProfileData>,
): Signal<Kind> {
  const injector = inject(Injector);
  const userId = computed(() => parseString(data().userId));
  const answererId = computed(() => parseString(data().answererId));
  const profile = computed(() => {
    const ids = [userId(), answererId()] as const;
    return untracked(() => runInInjectionContext(injector, () => new kind(...ids)));
  });
  whileShown(() => {
    const shown = profile();
    untracked(() => shown.load());
    return () => shown.stopLoading();
  });
  return profile;
}
