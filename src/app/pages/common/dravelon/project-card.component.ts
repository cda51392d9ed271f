/*
 * Draws a project as a card and tells the parent when it is to be opened. Clicks are handled once,
 * on the host element, which then emits `opened`; the parent knows which project it gave the card,
 * so the event carries nothing.
 */
import { Component, computed, input, output } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { megaphoneOutline } from 'ionicons/icons';
import { DefaultPicPipe } from '@/pipes/default-pic.pipe';
import { RelativeTimePipe } from '@/pipes/relative-time.pipe';
import { projectStateName, type DravelonProjectInfo } from '@/records/dravelon';
import { RichTextDirective } from '@/shared/rich-text.directive';

/** A project in the list. The whole card opens it; its title is the button for keys and screen readers. */
@Component({
  selector: 'app-project-card',
  imports: [DefaultPicPipe, IonIcon, RelativeTimePipe, RichTextDirective],
  host: { class: 'card', '(click)': 'open($event)' },
  template: `
    <img alt="" loading="lazy" [src]="project().imgUrl | defaultPic: 'assets/img/dravelon_project.svg'" />
    <span class="stage">{{ stage() }}</span>
    <h3>
      <button type="button">{{ project().title }}</button>
    </h3>
    <div class="summary" [appRichText]="project().content"></div>
    <footer>
      <ion-icon [icon]="megaphoneOutline" aria-hidden="true" />
      <span class="ellipsis">{{ project().creater }}</span>
      <time>{{ project().step1Time | relativeTime }}</time>
    </footer>
  `,
  styleUrl: './project-card.component.scss',
})
export class ProjectCardComponent {
  readonly project = input.required<DravelonProjectInfo>();
  readonly opened = output();

  protected readonly megaphoneOutline = megaphoneOutline;
  protected readonly stage = computed(() => projectStateName(this.project()));

  /**
   * The title button has no handler of its own: its click, also when made by key, bubbles up to
   * the host. `closest` looks upwards from the target, so a tap on bold text inside a link counts
   * as the link and emits nothing.
   */
  protected open({ target }: Event): void {
    // A link in the summary leads elsewhere.
    if (!(target as Element).closest('[href]')) this.opened.emit();
  }
}
