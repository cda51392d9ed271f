import { Component, computed, inject, input } from '@angular/core';
import { nameOf } from '@/basics/values';
import { DefaultPicPipe } from '@/pipes/default-pic.pipe';
import { levelName, proofPictures, type UserAnswerer } from '@/records/answerer';
import { Utils } from '@/services/utils/utils';

/** One label of an answerer, with its proof and how it stands. */
@Component({
  selector: 'app-qualification-row',
  imports: [DefaultPicPipe],
  host: { class: 'row' },
  template: `
    @if (logo()) {
      <button type="button" (click)="utils.previewPic(identity().certUrl)">
        <img class="photo" [alt]="identity().labelName + '的证明'" [src]="logo()" />
      </button>
    } @else {
      <img class="photo" alt="" [src]="null | defaultPic" />
    }
    <span class="label">
      {{ identity().labelName }}<small>{{ identity().auditMind }}</small>
    </span>
    <span class="note">{{ standing() }}</span>
  `,
  styles: `
    button {
      padding: 0;
    }

    .photo {
      --size: 48px;
      border-radius: var(--velko-radius-s);
    }

    small {
      overflow-wrap: anywhere;
    }
  `,
})
export class QualificationRowComponent {
  protected readonly utils = inject(Utils);

  readonly identity = input.required<UserAnswerer>();

  protected readonly logo = computed(() => proofPictures(this.identity().certUrl).at(0));
  protected readonly standing = computed(() => {
    const { state, level } = this.identity();
    return nameOf({ '2': levelName(level), '1': '待审', '-1': '被拒' }, state, '未审');
  });
}
