import { Component, inject, signal } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { closeCircle } from 'ionicons/icons';
import { firstValueFrom, type Subscription } from 'rxjs';
import { AccountPageComponent } from '@/components/account-page/account-page.component';
import { FormComponent } from '@/components/form/form.component';
import { isOk } from '@/records/api-response';
import type { BindingQuery } from '@/records/user';
import { UserService } from '@/services/login/user.service';
import { Utils } from '@/services/utils/utils';
import { OneAtATime } from '@/shared/one-at-a-time';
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
  private loading?: Subscription;

  protected readonly closeCircle = closeCircle;
  /** The account that the server has; empty without one. */
  protected readonly boundId = signal('');
  protected readonly partnerId = signal('');

  ionViewWillEnter(): void {
    this.loading = this.users.myBinding(PARENTS).subscribe((answer) => {
      if (!isOk(answer)) return this.utils.showToast(answer.msg);
      this.boundId.set(answer.rows?.at(0)?.partnerId ?? '');
      this.partnerId.update((typed) => typed || this.boundId());
    });
  }

  protected async addBinding(): Promise<void> {
    const partnerId = this.partnerId().trim();
    await this.sending.run(async () => {
      const answer = await firstValueFrom(this.users.addBinding({ partnerId }));
      if (!isOk(answer)) return this.utils.showToast(answer.msg);
      // A load that is still under way would bring the former binding back.
      this.loading?.unsubscribe();
      this.boundId.set(partnerId);
      this.utils.showToast('绑定成功');
    });
  }
}
