import { Injectable, inject, linkedSignal } from '@angular/core';
import { firstValueFrom } from 'rxjs';
import { isOk } from '@/records/api-response';
import { GlobalData } from '@/services/core/global-data';
import { loginTurn } from '@/services/core/login-turn';
import { StateService } from '@/services/core/state.service';
import { TEA_STATE_KEY } from '@/services/login/login-state';
import { Utils } from '@/services/utils/utils';
import { OneAtATime } from '../one-at-a-time';

const WAITING = '1';
const RESTING = '3';

const isStoredAsWorking = () => GlobalData.getStorageItem(TEA_STATE_KEY) !== RESTING;

/** An answerer's choice between waiting for offers and resting. Storage holds what the server has accepted. */
@Injectable({ providedIn: 'root' })
export class Availability {
  private readonly state = inject(StateService);
  private readonly utils = inject(Utils);
  private readonly reporting = new OneAtATime();
  private readonly choice = linkedSignal({ source: loginTurn, computation: isStoredAsWorking });

  /** Follows a tap at once, and turns back when the server doesn't take it. */
  readonly working = this.choice.asReadonly();

  toggle(): Promise<void> {
    this.choice.update((working) => !working);
    return this.reporting.run(() => this.report());
  }

  /** Takes over what another tab of this browser has chosen. */
  readStored(): void {
    if (!this.reporting.busy()) this.choice.set(isStoredAsWorking());
  }

  /** Tells the server of a stored rest once more: a log-out on another device ends it there. */
  async reloadState(): Promise<void> {
    this.readStored();
    if (!this.working()) await this.reporting.run(() => this.report());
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
