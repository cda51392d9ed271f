import { Component, inject } from '@angular/core';
import { firstValueFrom } from 'rxjs';
import { PERMISSION_REFUSED } from '@/services/core/permissions';
import { NativeService } from '@/services/native/native.service';
import { Utils } from '@/services/utils/utils';
import { Availability } from '@/shared/user/availability';

/** Floats above the home's lists: an answerer starts and stops waiting for offers with it. */
@Component({
  selector: 'app-work-button',
  template: `
    @let working = availability.working();
    <button type="button" role="switch" aria-label="候单" [attr.aria-checked]="working" (click)="setWorking()">
      <span class="ring" [class.flicker]="working"></span>{{ working ? '答' : '休' }}
    </button>
  `,
  styleUrl: './work-button.component.scss',
})
export class WorkButtonComponent {
  private readonly native = inject(NativeService);
  private readonly utils = inject(Utils);
  protected readonly availability = inject(Availability);

  protected async setWorking(): Promise<void> {
    const { code } = await firstValueFrom(this.native.requestPermissions(null));
    if (code === PERMISSION_REFUSED) return;
    void this.availability.toggle();
    this.utils.showToast(this.availability.working() ? '候单中' : '休息中');
  }
}
