import { Component, inject, signal } from '@angular/core';
import { ActivatedRoute } from '@angular/router';
import { TextTabsComponent } from '@/components/text-tabs/text-tabs.component';
import type { Side } from '@/pages/common/questions/question-list';
import { GlobalData } from '@/services/core/global-data';
import { PageLinks } from '@/services/core/page-link';
import { NativeService } from '@/services/native/native.service';
import { onScreen } from '@/shared/screen/on-screen';
import { StuQuestionsPage } from './stu-questions.component';
import { TeaQuestionsPage } from './tea-questions.component';

const SIDES: Record<Side, string> = { asker: '我问', answerer: '我答' };

/** The phone's second tab: what the user has asked and what they have answered, one list at a time. */
@Component({
  selector: 'app-phone-questions',
  imports: [StuQuestionsPage, TeaQuestionsPage, TextTabsComponent],
  template: `
    <header class="page-header">
      <div class="bar"><app-text-tabs class="menu" [tabs]="SIDES" [(shown)]="model" /></div>
    </header>
    <stu-questions [hidden]="model() !== 'asker'" [showRefresher]="model() === 'asker'" (addLabel)="openLabels()" />
    <tea-questions
      [hidden]="model() !== 'answerer'"
      [showRefresher]="model() === 'answerer'"
      (addLabel)="openLabels()"
    />
  `,
  styles: `
    .page-header {
      border: 0;
    }
  `,
})
export default class QuestionsPage {
  private readonly links = inject(PageLinks);
  private readonly native = inject(NativeService);
  private readonly route = inject(ActivatedRoute);

  protected readonly SIDES = SIDES;
  protected readonly model = signal<Side>(GlobalData.isTea() ? 'answerer' : 'asker');

  constructor() {
    onScreen({ entered: () => this.native.hideLaunchScreen() });
  }

  /** Below this page's own address, so that the picker opens inside the tab. */
  protected openLabels(): void {
    const page = this.model() === 'asker' ? 'stuLabels' : 'teaLabels';
    void this.links.go({ page, below: `phone/${this.route.routeConfig?.path}` });
  }
}
