import { Component, computed, inject, input, output } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { chatbubbleEllipses, chevronForwardOutline, trashOutline } from 'ionicons/icons';
import { formatSeconds } from '@/basics/dates';
import { StarsComponent } from '@/components/stars/stars.component';
import { DefaultAvatarPipe } from '@/pipes/default-avatar.pipe';
import { RelativeTimePipe } from '@/pipes/relative-time.pipe';
import {
  QUESTION_KINDS,
  firstPicture,
  getAllMoney,
  getQuestionStateName,
  wasMissed,
  type QuestionInfo,
} from '@/records/question';
import { Utils } from '@/services/utils/utils';
import { partnerOf, type Side } from './question-list';

interface Look {
  money?: true;
  /** Where the other party's name stands. */
  name?: 'title' | 'below';
  charityTag?: true;
  chevron?: true;
  /** A flat row that only opens, with the asker's face on both sides. */
  isRow?: true;
}

const LOOKS = {
  asked: {},
  answered: { money: true, charityTag: true, chevron: true },
  history: { money: true, name: 'below' },
  workspace: { money: true, name: 'title', isRow: true },
} satisfies Record<string, Look>;

/** One question in a list: its picture, what it is, how it stands, when, and the other party or the bin. */
@Component({
  selector: 'app-question-card',
  imports: [IonIcon, DefaultAvatarPipe, RelativeTimePipe, StarsComponent],
  templateUrl: './question-card.component.html',
  styleUrl: './question-card.component.scss',
  host: {
    '[class]': 'options().isRow ? "flat" : "card"',
    '[class.finished]': 'question().state === "2" || question().state === "4"',
    '[class.current]': 'current()',
  },
})
export class QuestionCardComponent {
  protected readonly utils = inject(Utils);

  readonly question = input.required<QuestionInfo>();
  readonly side = input.required<Side>();
  readonly look = input.required<keyof typeof LOOKS>();
  readonly unread = input(false);
  /** Its chat stands beside the list. */
  readonly current = input(false);
  readonly open = output();
  readonly profile = output();
  readonly remove = output();

  protected readonly icons = { chatbubbleEllipses, chevronForwardOutline, trashOutline };
  protected readonly options = computed((): Look => LOOKS[this.look()]);
  protected readonly partner = computed(() => partnerOf(this.question(), this.side()));
  protected readonly shown = computed(() => {
    const question = this.question();
    const picture = firstPicture(question);
    return {
      thumbnail: picture ? `${picture}-zx100` : 'assets/img/nopic.svg',
      kind:
        (question.kinds === QUESTION_KINDS.live ? '实时答疑' : '视频讲解') + (question.batch === '1' ? '(多题)' : ''),
      allMoney: this.options().money ? getAllMoney(question) : 0,
      status: getQuestionStateName(question),
      durationShow: formatSeconds(question.duration),
      isDeletable: this.side() === 'asker' && (!this.partner().name || wasMissed(question)),
    };
  });
}
