import { Component, inject, signal } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { alertCircleOutline, closeCircle, closeCircleOutline } from 'ionicons/icons';
import { firstValueFrom } from 'rxjs';
import { isOk } from '@/records/api-response';
import { UserService } from '@/services/login/user.service';
import { Utils } from '@/services/utils/utils';
import { OneAtATime } from '@/shared/one-at-a-time';
import { BackDirective } from '@/shared/screen/back.directive';
import { TextModelDirective } from '@/shared/text-model.directive';
import { Wish } from '@/shared/wish';

/** The box in which a pupil asks for an app that the store lacks. It keeps her words while it is closed. */
@Component({
  selector: 'app-request',
  imports: [BackDirective, IonIcon, TextModelDirective],
  templateUrl: './app-request.component.html',
  styles: `
    .caption {
      display: block;
      margin-block: var(--velko-space-3) var(--velko-space-2);
      font: var(--velko-font-sub);
    }

    .field > .icon-button {
      align-self: start;
      margin: 5px -14px 0 0;
      color: var(--velko-text-off);
      font-size: 20px;
    }

    .tips {
      display: flex;
      align-items: center;
      gap: var(--velko-space-1);
    }
  `,
})
export class AppRequestComponent {
  private readonly users = inject(UserService);
  private readonly utils = inject(Utils);
  private readonly wish = new Wish();
  protected readonly gate = new OneAtATime();

  protected readonly isOpen = signal(false);
  protected readonly appName = signal('');
  protected readonly reason = signal('');

  protected readonly icons = { alertCircleOutline, closeCircle, closeCircleOutline };

  open(): void {
    this.isOpen.set(true);
  }

  protected async postRequestApp(): Promise<void> {
    const feedback = { kinds: 'APP申请', description: this.reason() || null, cfg: this.appName() || null };
    const answer = await this.gate.run(() => firstValueFrom(this.wish.post(this.users.feedback, feedback)));
    if (!answer) return;
    if (!isOk(answer)) return this.utils.showAlert('错误', answer.msg);
    this.isOpen.set(false);
    this.utils.showAlert('提示', '感谢您的反馈,审核结果将通过系统消息传达,敬请留意!');
  }
}
