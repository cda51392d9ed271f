import { Component, inject, input, model, signal } from '@angular/core';
import { IonSelect } from '@ionic/angular/ion-select';
import { IonSelectOption } from '@ionic/angular/ion-select-option';
import { firstValueFrom } from 'rxjs';
import { FormComponent } from '@/components/form/form.component';
import { TextAreaComponent } from '@/components/form/text-area.component';
import { isOk } from '@/records/api-response';
import type { Answer } from '@/services/core/http.service';
import { MAX_REPORT_LENGTH } from '@/records/user';
import { Utils } from '@/services/utils/utils';
import { OneAtATime } from '@/shared/one-at-a-time';
import { PageExit } from '@/shared/screen/page-exit';

export interface Choice<Kind> {
  value: Kind;
  text: string;
}

/** A kind and a description for the operator: the form of feedback and of complaints. Success leaves the page. */
@Component({
  selector: 'app-report-form',
  imports: [FormComponent, IonSelect, IonSelectOption, TextAreaComponent],
  templateUrl: './report-form.component.html',
  styleUrl: './report-form.component.scss',
})
export class ReportFormComponent<Kind> {
  private readonly utils = inject(Utils);
  private readonly exit = new PageExit();
  private readonly sending = new OneAtATime();

  readonly kinds = model.required<Kind>();
  readonly choices = input.required<Choice<Kind>[]>();
  readonly chooser = input.required<'alert' | 'popover'>();
  readonly hint = input.required<string>();
  readonly button = input.required<string>();
  readonly thanks = input.required<string>();
  readonly send = input.required<(description: string) => Answer>();

  protected readonly description = signal('');

  protected async post(): Promise<void> {
    const description = this.description();
    if (!description) return this.utils.showToast('请输入描述内容');
    if (description.length > MAX_REPORT_LENGTH) return this.utils.showToast('问题描述超过300汉字,请检查!');
    await this.sending.run(async () => {
      const answer = await firstValueFrom(this.send()(description));
      if (!isOk(answer)) return this.utils.showAlert('错误', answer.msg);
      this.description.set('');
      await this.exit.leave();
      this.utils.showAlert('提示', this.thanks());
    });
  }
}
