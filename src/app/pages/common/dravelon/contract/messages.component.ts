/*
 * Lets one side of a pairing read the partner's text and write its own. Both texts live in the
 * contract, under field names built from the side, so one component serves both sides. `save`
 * checks the draft, sends a changed copy of the contract and, once the server agrees, writes the
 * text back into the `contract` model, from which the draft follows again.
 */
import { Component, computed, inject, input, linkedSignal, model } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { firstValueFrom } from 'rxjs';
import { isOk } from '@/records/api-response';
import type { DravelonContractInfo } from '@/records/dravelon';
import { PAIR_TEXT, otherSide, withOwnText, type Side } from '@/records/dravelon-sides';
import { DravelonService } from '@/services/api/dravelon.service';
import { Utils } from '@/services/utils/utils';
import { OneAtATime } from '@/shared/one-at-a-time';
import { TextModelDirective } from '@/shared/text-model.directive';

/** What the partner has written, and the own text: a wish while there is no partner, then a message. */
@Component({
  selector: 'app-pair-messages',
  imports: [IonButton, TextModelDirective],
  template: `
    @if (partnerText(); as text) {
      <h2 class="section-title">{{ side() === 'citizen' ? '小伙伴的留言:' : '小伙伴的要求:' }}</h2>
      <p class="letter">{{ text }}</p>
    }
    @let title = hasPartner() ? '对小伙伴的留言' : '对小伙伴的要求';
    <h2 class="section-title">{{ title }}</h2>
    <div class="field">
      <textarea rows="3" placeholder="点击输入  (最多200字)" [attr.aria-label]="title" [(appText)]="draft"></textarea>
    </div>
    <ion-button
      expand="block"
      [attr.fill]="leads() ? 'solid' : 'outline'"
      [fill]="leads() ? 'solid' : 'outline'"
      (click)="save()"
    >
      {{ hasPartner() ? '留言' : '提交要求' }}
    </ion-button>
  `,
  styleUrl: './messages.component.scss',
})
export class MessagesComponent {
  private readonly dravelon = inject(DravelonService);
  private readonly utils = inject(Utils);
  private readonly saving = new OneAtATime();

  readonly contract = model.required<DravelonContractInfo>();
  readonly side = input.required<Side>();
  /** Whether writing is the main thing to do on the page. */
  readonly leads = input.required<boolean>();

  /** Follows the saved text until the user has typed something else. */
  protected readonly draft = linkedSignal<string, string>({
    // For the side 'citizen' this reads `citizenContent`; a text that was never written counts as
    // ''.
    source: () => this.contract()[`${this.side()}Content`] ?? '',
    // An untouched draft equals the source it came from. Saved 'A' with draft 'A' turns to 'B'
    // when 'B' arrives, but a typed 'C' stays. Once 'C' is saved, source and draft agree and the
    // draft follows again.
    computation: (saved, before) => (before && before.value !== before.source ? before.value : saved),
  });
  protected readonly hasPartner = computed(() => !!this.contract()[`${otherSide(this.side())}Id`]);
  /**
   * The partner's text is held back unless the contract's state is '1'.
   */
  protected readonly partnerText = computed(
    () => this.contract().state === '1' && this.contract()[`${otherSide(this.side())}Content`],
  );

  protected async save(): Promise<void> {
    // Read once, so the text sent is also the one stored, even if the user types on meanwhile.
    const text = this.draft();
    const copy = withOwnText(this.contract(), this.side(), text);
    if (!copy) return this.utils.showToast(PAIR_TEXT.refusal);
    await this.saving.run(async () => {
      const answer = await firstValueFrom(this.dravelon.updateMate(copy));
      // Patches the contract as it is now, not the copy that was sent, so other fields changed
      // during the request are kept.
      if (isOk(answer)) this.contract.update((contract) => ({ ...contract, [`${this.side()}Content`]: text }));
      this.utils.showToast(isOk(answer) ? '操作成功' : answer.msg);
    });
  }
}
