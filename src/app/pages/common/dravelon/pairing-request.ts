/*
 * Sends a pairing application and keeps its phase for the page: open, sent, then answered. Because
 * it injects services, it must be created in an injection context, such as a page's field
 * initialiser.
 */
import { inject, linkedSignal, type Signal } from '@angular/core';
import { firstValueFrom } from 'rxjs';
import { isOk } from '@/records/api-response';
import type { ContractApplication } from '@/records/dravelon';
import { DravelonService } from '@/services/api/dravelon.service';
import { GlobalData } from '@/services/core/global-data';
import { Utils } from '@/services/utils/utils';

/** "申请结对子": a page asks once for the project or pupil that it shows, whatever the server answers. */
export class PairingRequest {
  private readonly dravelon = inject(DravelonService);
  private readonly globalData = inject(GlobalData);
  private readonly utils = inject(Utils);

  readonly phase = linkedSignal<string, 'open' | 'sent' | 'answered'>({
    // A new id sets the phase back to 'open'.
    source: () => this.shownId(),
    computation: () => 'open',
  });

  constructor(
    private readonly shownId: Signal<string>,
    private readonly thanks: string,
  ) {}

  async send(application: ContractApplication): Promise<void> {
    if (this.phase() !== 'open') return;
    // Set before the wait, so a second tap stops at the check above.
    this.phase.set('sent');
    const answer = await firstValueFrom(this.dravelon.apply(application));
    // If the page has moved to another id meanwhile, the phase is 'open' again and is left so.
    if (this.phase() === 'sent') this.phase.set('answered');
    if (isOk(answer)) this.globalData.isFlash = true;
    this.utils.showToast(isOk(answer) ? this.thanks : answer.msg);
  }
}
