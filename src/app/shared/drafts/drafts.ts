import {
  EnvironmentInjector,
  Injectable,
  createEnvironmentInjector,
  effect,
  inject,
  runInInjectionContext,
  untracked,
  type Type,
} from '@angular/core';
import type { Maybe } from '@/basics/values';
import { GlobalData } from '@/services/core/global-data';

interface Kept {
  draft: object;
  userId: Maybe<string>;
  /** Ends with the draft, and with it what is on its way into that. */
  life: EnvironmentInjector;
}

/** What the user has begun to write and the server has not yet stored. It outlasts its screens and goes with the login. */
@Injectable({ providedIn: 'root' })
export class Drafts {
  private readonly profile = inject(GlobalData).userProfile;
  private readonly injector = inject(EnvironmentInjector);
  private kept: Kept[] = [];

  constructor() {
    effect(() => this.profile().token || untracked(() => this.kept.forEach(({ draft }) => this.drop(draft))));
  }

  find<Draft extends object>(kind: Type<Draft>, isIt: (draft: Draft) => boolean): Draft | undefined {
    const { userId } = untracked(this.profile);
    const own = this.kept.filter((kept) => kept.userId === userId).map(({ draft }) => draft);
    return own.find((draft): draft is Draft => draft instanceof kind && isIt(draft));
  }

  /** Outside any screen, so that its uploads go on when theirs is left. */
  begin<Draft extends object>(create: () => Draft): Draft {
    const life = createEnvironmentInjector([], this.injector);
    const draft = runInInjectionContext(life, create);
    this.kept = [...this.kept, { draft, userId: untracked(this.profile).userId, life }];
    return draft;
  }

  /** It has been stored or given up. */
  drop(draft: object): void {
    this.kept.find((kept) => kept.draft === draft)?.life.destroy();
    this.kept = this.kept.filter((kept) => kept.draft !== draft);
  }
}
