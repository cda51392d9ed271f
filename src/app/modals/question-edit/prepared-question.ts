import { linkedSignal, signal } from '@angular/core';
import type { Data } from '@/records/api-response';
import { PicturePicker, type PickedPicture } from '@/shared/picture-picker';
import { Wish } from '@/shared/wish';

/** What is to be asked. It outlasts the ask sheet, which a page for a label, a channel, a teacher or money replaces. */
export class PreparedQuestion {
  readonly picker = new PicturePicker();
  /** A deleted picture has an empty address, and keeps its voice note. */
  readonly picture = signal<PickedPicture>({ url: '' });
  readonly description = signal('');
  /** A try without an answer may have worked, and the next sheet mustn't pay for it again. */
  readonly wish = new Wish<Data<string>>();
  /** Until something else is prepared in its place. */
  readonly isAsked = linkedSignal({
    source: () => [this.picker.all(), this.picture(), this.description()],
    computation: () => false,
  });

  readonly keep = (picture: PickedPicture): void => this.picture.set(picture);
}
