import { Injectable, inject } from '@angular/core';
import { HttpService } from './http.service';

/** Knows whether the user is busy on this device, and tells the server, which dispatches by it. */
@Injectable({ providedIn: 'root' })
export class StateService {
  private readonly http = inject(HttpService);
  private isBusying = false;

  updateState = (body: { state: '1' | '2' | '3' }) => this.http.post('/velko/user/updateState', body);

  isUserBusying(): boolean {
    return this.isBusying;
  }

  /** Holds at once, whether or not the report arrives. */
  setUserBusying(isBusying: boolean): void {
    if (isBusying === this.isBusying) return;
    this.isBusying = isBusying;
    this.updateState({ state: isBusying ? '2' : '1' }).subscribe();
  }

  /** For the end of a login, when there is nobody left to report for. */
  forgetBusying(): void {
    this.isBusying = false;
  }
}
