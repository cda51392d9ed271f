/*
 * Turns a comma-joined string of picture addresses into a list for the tiles, beside one video. It
 * never changes its inputs: removals go out as events, and the parent passes new values.
 */
import { Component, booleanAttribute, computed, inject, input, output } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { close } from 'ionicons/icons';
import { split } from '@/basics/texts';
import type { Maybe } from '@/basics/values';
import { DefaultPicPipe } from '@/pipes/default-pic.pipe';
import { Utils } from '@/services/utils/utils';

/** Pictures and a video as tiles that open the preview. Its content stands after them. */
@Component({
  selector: 'app-proofs',
  imports: [DefaultPicPipe, IonIcon],
  templateUrl: './proofs.component.html',
  styleUrl: './proofs.component.scss',
})
export class ProofsComponent {
  protected readonly utils = inject(Utils);

  /** Addresses joined by commas. */
  readonly pics = input.required<Maybe<string>>();
  readonly video = input.required<Maybe<string>>();
  /**
   * With this transform the bare attribute `removable` counts as true.
   */
  readonly removable = input(false, { transform: booleanAttribute });
  readonly pictureRemoved = output<string>();
  /**
   * Carries no address, as there is just one video.
   */
  readonly videoRemoved = output();

  protected readonly close = close;
  protected readonly picList = computed(() => split(this.pics(), ','));
}
