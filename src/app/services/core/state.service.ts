import { Injectable, inject } from '@angular/core';
import { tap } from 'rxjs';
import { isOk, isSilent } from '@/records/api-response';
import { GlobalData } from './global-data';
import { HttpService, type Answer } from './http.service';

const REPEAT_MS = 3000;

interface StateReport {
  state: '1' | '2' | '3';
  /** Marks a "1" that may come twice, or without its "2". Unmarked, such a one ends a rest. */
  keepsRest?: true;
  /** Marks the user's own "1". Unmarked and while they are busy, it would end that and leave them resting. */
  endsRest?: true;
}

/** Knows whether the user is busy on this device, and tells the server, which dispatches by it. */
@Injectable({ providedIn: 'root' })
export class StateService {
  private readonly globalData = inject(GlobalData);
  private readonly http = inject(HttpService);
  /** One for each reason why the user is busy. */
  private readonly holds = new Set<object>();
  /** What the server is told. */
  private isBusying = false;
  private isResting = false;
  /** Whether the server is known to have the latest report. */
  private isConfirmed = true;
  private reports = 0;

  /** For the user's own choice between waiting and resting. */
  updateState({ state }: Pick<StateReport, 'state'>): Answer {
    return this.post({ state, ...(state === '1' && { endsRest: true }) }).pipe(
      tap((answer) => {
        if (isOk(answer)) this.isResting = state === '3';
      }),
    );
  }

  isUserBusying(): boolean {
    return this.holds.size > 0;
  }

  /** Keeps the user busy until the answered function is called, or the login ends. */
  holdBusying(): () => void {
    const hold = {};
    this.holds.add(hold);
    this.update();
    return () => {
      this.holds.delete(hold);
      this.update();
    };
  }

  /** For a new push connection: the server takes a lost one for a closed app, which is busy no more. */
  renewBusying(): void {
    if (this.isBusying) this.report();
  }

  /** For the end of a login, when there is nobody left to report for. */
  forgetBusying(): void {
    this.isBusying = this.isResting = false;
    this.holds.clear();
    this.isConfirmed = true;
    this.reports++;
  }

  /**
   * Waits until the page that the user is on the way to has begun. And where one reason leads to the next, as a search
   * to its lesson, the first may end first: that frees nobody.
   */
  private update(): void {
    setTimeout(() => {
      if (this.isBusying === this.isUserBusying()) return;
      this.isBusying = !this.isBusying;
      this.report();
    });
  }

  /** Repeats it until it arrives. */
  private report(isRepeat = false): void {
    const number = ++this.reports;
    const isInDoubt = isRepeat || !this.isConfirmed;
    const body: StateReport = this.isBusying ? { state: '2' } : { state: '1', ...(isInDoubt && { keepsRest: true }) };
    this.isConfirmed = false;
    this.post(body).subscribe((answer) => {
      if (number !== this.reports) {
        // It was overtaken, so the server may have read it last.
        if (this.isConfirmed) this.report(true);
      } else if (isOk(answer)) {
        this.isConfirmed = true;
        // For a backend that doesn't know the mark.
        if (body.keepsRest && this.isResting) this.post({ state: '3' }).subscribe();
      } else if (isSilent(answer)) {
        setTimeout(
          () => number === this.reports && this.globalData.userProfile().token && this.report(true),
          REPEAT_MS,
        );
      }
    });
  }

  private post(body: StateReport): Answer {
    return this.http.post('/velko/user/updateState', body);
  }
}
