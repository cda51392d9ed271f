import { Component, inject, signal } from '@angular/core';
import { AccountPageComponent } from '@/components/account-page/account-page.component';
import { UserService } from '@/services/login/user.service';
import { Wish } from '@/shared/wish';
import { ReportFormComponent } from '../report/report-form.component';

const CATEGORIES = ['操作不便', '程序错误', '改进建议', 'APP请求'];

/** Sends a problem or a suggestion to the operator. */
@Component({
  selector: 'app-feedback',
  imports: [AccountPageComponent, ReportFormComponent],
  template: `
    <app-account-page heading="问题反馈">
      <app-report-form
        chooser="alert"
        hint="请填写您碰到的问题或任何改进建议（限300字）..."
        button="提交反馈"
        thanks="感谢您的反馈，祝您生活愉快!"
        [choices]="choices"
        [send]="post"
        [(kinds)]="kinds"
      />
    </app-account-page>
  `,
})
export default class FeedbackPage {
  private readonly users = inject(UserService);
  private readonly wish = new Wish();

  protected readonly kinds = signal(CATEGORIES[0]);

  protected readonly choices = CATEGORIES.map((text) => ({ value: text, text }));
  protected readonly post = (description: string) =>
    this.wish.post(this.users.feedback, { kinds: this.kinds(), description });
}
