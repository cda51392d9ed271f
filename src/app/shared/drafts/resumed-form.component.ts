/*
 * Shows a notice while a draft reports that it was left and still holds something, worded by how
 * its last save stands: unanswered first, then new but already stored, then merely resumed. It
 * changes nothing in the draft itself: after a confirmed question it emits `givenUp` and leaves
 * the rest to its parent.
 */
import { Component, inject, input, output } from '@angular/core';
import { Utils } from '@/services/utils/utils';
import type { FormDraft } from './form-draft';

/**
 * Added in the last branch only, so an unanswered save hides a clash.
 */
const CLASH = '，其中有的内容在别处也已更新，请核对';
const SAVES_CHANGE = '再次保存会修改它，要新建请先清空';

/** Tells that a form shows what was written before, and lets its user begin anew. */
@Component({
  selector: 'app-resumed-form',
  template: `
    @let form = of();
    @if (form.isResumed()) {
      <div role="status">
        @if (form.record.isUnanswered()) {
          <p>上次保存没有收到答复，请先到列表核对。如已成功，{{ SAVES_CHANGE }}</p>
        } @else if (form.isNew() && form.record.isStored()) {
          <p>上次填写的内容已在列表中，{{ SAVES_CHANGE }}</p>
        } @else {
          <p>已恢复上次未保存的{{ form.isNew() ? '内容' : '修改' }}{{ form.clashes() ? CLASH : '' }}</p>
        }
        <button type="button" class="tag" (click)="giveUp()">{{ form.isNew() ? '清空' : '放弃修改' }}</button>
      </div>
    }
  `,
  styles: `
    div {
      display: flex;
      align-items: center;
      justify-content: space-between;
      gap: var(--velko-space-3);
      padding: var(--velko-space-1) var(--velko-gutter);
      background: var(--velko-sand);
      color: var(--velko-sand-ink);
      font: var(--velko-font-sub);
    }

    button {
      flex: none;
    }
  `,
})
export class ResumedFormComponent {
  private readonly utils = inject(Utils);

  readonly of = input.required<FormDraft<object, unknown>>();
  readonly givenUp = output();

  /**
   * A template reaches members of its class, not constants of the module.
   */
  protected readonly CLASH = CLASH;
  protected readonly SAVES_CHANGE = SAVES_CHANGE;

  protected async giveUp(): Promise<void> {
    const question = this.of().isNew() ? '您确认清空已填写的内容吗?' : '您确认放弃这些修改吗?';
    // Declining emits nothing, so draft and notice stay.
    if (await this.utils.confirm('操作确认', question)) this.givenUp.emit();
  }
}
