import { Injectable, inject, linkedSignal } from '@angular/core';
import { firstValueFrom } from 'rxjs';
import { isOk } from '@/records/api-response';
import { GlobalData } from '@/services/core/global-data';
import { loginTurn } from '@/services/core/login-turn';
import { StateService } from '@/services/core/state.service';
import { TEA_STATE_KEY } from '@/services/login/login-state';
import { UserService } from '@/services/login/user.service';
import { Utils } from '@/services/utils/utils';
import { OneAtATime } from '../one-at-a-time';
import { Reading } from '../reading';

const WAITING = '1';
const RESTING = '3';

const isStoredAsWorking = () => GlobalData.getStorageItem(TEA_STATE_KEY) !== RESTING;

/** An answerer's choice between waiting for offers and resting. Storage holds what the server has accepted. */
@Injectable({ providedIn: 'root' })
export class Availability {
  private readonly state = inject(StateService);
  private readonly utils = inject(Utils);
  private readonly users = inject(UserService);
  private readonly reporting = new OneAtATime();
  private readonly own = new Reading(() => this.users.getUserProfile('self'), { isQuiet: true });
  private readonly choice = linkedSignal({ source: loginTurn, computation: isStoredAsWorking });

  /** Follows a tap at once, and turns back when the server doesn't take it. */
  readonly working = this.choice.asReadonly();

  toggle(): Promise<void> {
    // What the server held before the tap counts no more.
    this.own.clear();
    this.choice.update((working) => !working);
    return this.reporting.run(() => this.report());
  }

  /**
   * Takes over what was chosen on another device or in another tab. A server that doesn't say what it holds can be told
   * of a stored rest once more, because a log-out on another device ends it there.
   */
  async readState({ repeatsRest = false } = {}): Promise<void> {
    if (this.reporting.busy()) return;
    this.choice.set(isStoredAsWorking());
    const profile = await this.own.reload();
    if (!profile) return;
    if (profile.teaState) {
      GlobalData.setStorageItem(TEA_STATE_KEY, profile.teaState);
      this.choice.set(isStoredAsWorking());
    } else if (repeatsRest && !this.working()) await this.reporting.run(() => this.report());
  }

  /** One request at a time, so that the server reads the last of several quick taps last. */
  private async report(): Promise<void> {
    const working = this.working();
    const state = working ? WAITING : RESTING;
    const answer = await firstValueFrom(this.state.updateState({ state }));
    if (isOk(answer)) GlobalData.setStorageItem(TEA_STATE_KEY, state);
    if (working !== this.working()) return this.report();
    if (isOk(answer)) return;
    this.choice.set(isStoredAsWorking());
    this.utils.showToast(answer.msg);
  }
}
