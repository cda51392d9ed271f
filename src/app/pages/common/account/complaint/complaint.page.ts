import { Component, computed, inject, input, linkedSignal } from '@angular/core';
import { AccountPageComponent } from '@/components/account-page/account-page.component';
import { UserService } from '@/services/login/user.service';
import { PageExit } from '@/shared/screen/page-exit';
import { Wish } from '@/shared/wish';
import { ReportFormComponent } from '../report/report-form.component';
import { complaintKinds, parseVar, type ComplaintQuery, type ComplaintSubject } from './complaint';

/** Reports a question, an order, a chat message or a goods to the operator. */
@Component({
  selector: 'app-complaint',
  imports: [AccountPageComponent, ReportFormComponent],
  template: `
    <app-account-page heading="投诉举报">
      <app-report-form
        chooser="popover"
        hint="请填写投诉内容（限300字）..."
        button="提交投诉"
        thanks="提交成功!"
        [choices]="choices()"
        [send]="post"
        [(kinds)]="kinds"
      />
    </app-account-page>
  `,
})
export default class ComplaintPage {
  private readonly users = inject(UserService);
  private readonly wish = new Wish();
  private readonly isModal = new PageExit().isModal;

  readonly data = input<ComplaintSubject | ComplaintQuery>({});

  /** A modal takes its opener's record as it is, and so starts without a kind. */
  private readonly subject = computed(() =>
    this.isModal ? (this.data() as ComplaintSubject) : parseVar(this.data() as ComplaintQuery),
  );
  protected readonly kinds = linkedSignal(() => this.subject().kinds);
  protected readonly choices = computed(() => complaintKinds(this.subject().isStu));

  protected readonly post = (cause: string) => {
    const complaint = { ...this.subject(), kinds: this.kinds(), cause };
    return this.wish.post(complaint.relationType === 'C' ? this.users.complaintChat : this.users.complaint, complaint);
  };
}
