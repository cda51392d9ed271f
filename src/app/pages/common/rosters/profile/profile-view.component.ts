import { NgTemplateOutlet } from '@angular/common';
import { Component, TemplateRef, computed, contentChild, input, signal } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { IonIcon } from '@ionic/angular/ion-icon';
import { createOutline, heart, locationOutline } from 'ionicons/icons';
import { InvitationDialogComponent } from '@/components/invitation/invitation-dialog.component';
import { PageHeaderComponent } from '@/components/page-header/page-header.component';
import { DefaultAvatarPipe } from '@/pipes/default-avatar.pipe';
import { levelName } from '@/records/answerer';
import { LoadStateComponent } from '@/shared/lists/load-state.component';
import { NoDataComponent } from '@/shared/lists/no-data.component';
import { onScreen } from '@/shared/screen/on-screen';
import { NameDialogComponent } from './name-dialog.component';
import type { Profile } from './profile';
import { SpreadBoxComponent } from './spread-box.component';

const OPAQUE_AFTER_PX = 40;

/** All that the two profiles show alike. Its content is the template of a label's row, and waves over the picture. */
@Component({
  selector: 'app-profile-view',
  imports: [
    DefaultAvatarPipe,
    InvitationDialogComponent,
    IonContent,
    IonIcon,
    LoadStateComponent,
    NameDialogComponent,
    NgTemplateOutlet,
    NoDataComponent,
    PageHeaderComponent,
    SpreadBoxComponent,
  ],
  // As an inner "ion-page" it slides in whole, with its header.
  host: { class: 'ion-page' },
  templateUrl: './profile-view.component.html',
  styleUrl: './profile-view.component.scss',
})
export class ProfileViewComponent {
  readonly profile = input.required<Profile>();
  /** The figure between level and fans, and its caption. */
  readonly rating = input.required<number>();
  readonly ratingCaption = input.required<string>();

  protected readonly icons = { createOutline, heart, locationOutline };
  protected readonly row = contentChild.required(TemplateRef);
  protected readonly isBarOpaque = signal(false);
  /** The level's name without its "级", which is the caption. */
  protected readonly level = computed(() => levelName(this.profile().userProfile()?.level)[0]);

  constructor() {
    onScreen({ about: () => this.profile().data(), read: () => this.profile().load() });
  }

  protected followScroll(scrollTop: number): void {
    this.isBarOpaque.set(scrollTop > OPAQUE_AFTER_PX);
  }
}
