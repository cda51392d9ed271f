import { Component, computed, inject, input, viewChild } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { AccountPageComponent } from '@/components/account-page/account-page.component';
import { DravelonService } from '@/services/api/dravelon.service';
import { GlobalData } from '@/services/core/global-data';
import { LoadStateComponent } from '@/shared/lists/load-state.component';
import { NoDataComponent } from '@/shared/lists/no-data.component';
import { Reading } from '@/shared/reading';
import { onScreen } from '@/shared/screen/on-screen';
import { PairingRequest } from '../pairing-request';
import { EntryDetailComponent } from './entry-detail.component';
import { EntryFormComponent } from './entry-form.component';

/** One entry of the roster. Without an id it is the user's own, which is a form until it has been approved. */
@Component({
  selector: 'app-needy',
  imports: [
    AccountPageComponent,
    EntryDetailComponent,
    EntryFormComponent,
    IonButton,
    LoadStateComponent,
    NoDataComponent,
  ],
  templateUrl: './needy.page.html',
})
export default class NeedyPage {
  private readonly dravelon = inject(DravelonService);
  private readonly user = inject(GlobalData).userProfile;

  readonly data = input<{ id?: string }>();

  protected readonly form = viewChild(EntryFormComponent);
  protected readonly id = computed(() => this.data()?.id ?? '');
  protected readonly entry = new Reading(
    (id) => (id ? this.dravelon.getRosterInfo(id) : this.dravelon.loadMineRoster()),
    { about: this.id },
  );
  protected readonly request = new PairingRequest(this.id, '提交成功,敬请留意工作人员的回访电话!');

  protected readonly isApplication = computed(() => !this.id() && this.entry.value()?.state !== '3');
  /** Not before the server has answered: a blank form would be saved over an entry that exists. */
  protected readonly showsForm = computed(() => this.isApplication() && this.entry.status() === 'resolved');
  protected readonly canPair = computed(() => {
    const entry = this.entry.value();
    return entry?.signFlag === '0' && entry.id !== this.user().userId && this.request.phase() !== 'answered';
  });

  constructor() {
    // What has been filled in stays.
    onScreen({ about: this.id, shown: () => this.showsForm() || this.entry.reload() });
  }
}
