import { Component, computed, inject, signal } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { closeCircle } from 'ionicons/icons';
import { firstValueFrom } from 'rxjs';
import { AccountPageComponent } from '@/components/account-page/account-page.component';
import { FormComponent } from '@/components/form/form.component';
import { isOk } from '@/records/api-response';
import type { BindingQuery } from '@/records/user';
import { UserService } from '@/services/login/user.service';
import { Utils } from '@/services/utils/utils';
import { OneAtATime } from '@/shared/one-at-a-time';
import { Reading } from '@/shared/reading';
import { onScreen } from '@/shared/screen/on-screen';
import { TextModelDirective } from '@/shared/text-model.directive';

const PARENTS: BindingQuery = { kinds: 'P', pageNum: 1, pageSize: 20, total: 0 };

/** Binds one further account, as a rule a parent's. Only the server judges whether that is allowed. */
@Component({
  selector: 'app-binding-partner',
  imports: [AccountPageComponent, FormComponent, IonIcon, TextModelDirective],
  templateUrl: './binding-partner.page.html',
  styleUrl: './binding-partner.page.scss',
})
export default class BindingPartnerPage {
  private readonly users = inject(UserService);
  private readonly utils = inject(Utils);
  private readonly sending = new OneAtATime();
  private readonly binding = new Reading(() => this.users.myBinding(PARENTS));

  protected readonly closeCircle = closeCircle;
  private readonly stored = computed(() => this.binding.value()?.rows.at(0));
  /** The account that the server has; empty without one. */
  protected readonly boundId = computed(() => this.stored()?.partnerId ?? '');
  protected readonly partnerId = signal('');

  constructor() {
    onScreen({ shown: () => this.fillIn() });
  }

  protected async addBinding(): Promise<void> {
    const partnerId = this.partnerId().trim();
    await this.sending.run(async () => {
      const answer = await firstValueFrom(this.users.addBinding({ ...this.stored(), partnerId }));
      if (!isOk(answer)) return this.utils.showToast(answer.msg);
      this.utils.showToast('绑定成功');
      await this.binding.reload();
    });
  }

  private async fillIn(): Promise<void> {
    await this.binding.reload();
    this.partnerId.update((typed) => typed || this.boundId());
  }
}
