import { inject } from '@angular/core';
import { firstValueFrom, timer } from 'rxjs';
import { Utils } from '@/services/utils/utils';
import { UserService } from '@/services/login/user.service';
import { OneAtATime } from '../one-at-a-time';
import { PageLinks } from '@/services/core/page-link';

/** The native layer needs this long to sign out of push before the page changes. */
const PUSH_EXIT_MS = 500;

/** Ends the login and leaves none of the user's pages or modals behind. */
export class Logout {
  private readonly links = inject(PageLinks);
  private readonly utils = inject(Utils);
  private readonly users = inject(UserService);
  private readonly gate = new OneAtATime();

  readonly busy = this.gate.busy;

  /** Answers once the page at `url` is shown. */
  async run(url: string): Promise<void> {
    if (this.busy()) return;
    // Before the gate, which the end of a login opens.
    this.users.logoutProc();
    await this.gate.run(async () => {
      await Promise.all([this.utils.dismissAll(), firstValueFrom(timer(PUSH_EXIT_MS))]);
      await this.links.goRoot(url);
    });
  }
}
