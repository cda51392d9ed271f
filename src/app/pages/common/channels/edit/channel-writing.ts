/*
 * Holds a channel form as one signal for each field, beside its cover pictures and the save under
 * way. The form passes whole through the constructor or `noteSaved`, and an omitted one falls back
 * on `NEW_CHANNEL`.
 */
import { signal, type WritableSignal } from '@angular/core';
import type { ChannelDraft } from '@/records/channel';
import { FormDraft } from '@/shared/drafts/form-draft';
import { PicturePicker } from '@/shared/picture-picker';
import { RecordSave } from '@/shared/record-save';
import { NEW_CHANNEL, type ChannelForm } from './channel-form';

/** What is written about one channel, with its cover on the way and a save that had no answer. */
export class ChannelWriting extends FormDraft<ChannelForm, ChannelForm> {
  readonly cover = new PicturePicker();
  readonly record = new RecordSave<ChannelDraft>();
  /**
   * `id` and `stored` are spelt out as undefined because `signalsOf` makes a signal only for a key
   * that is present.
   */
  readonly fields = signalsOf<ChannelForm>({ id: undefined, stored: undefined, ...NEW_CHANNEL });
  readonly id = this.fields.id;

  constructor(stored?: ChannelForm) {
    super();
    this.begin(stored);
  }

  noteSaved(id: string, sent: ChannelForm): void {
    this.id.set(id);
    this.isNew.set(false);
    this.noteStored({ ...sent, id });
  }

  protected fieldsOf(stored = NEW_CHANNEL): ChannelForm {
    return stored;
  }

  /**
   * Pictures aren't among the fields, so a form with nothing but a cover has to be reported here.
   */
  protected holdsMore(): boolean {
    return this.cover.all().length > 0;
  }
}

function signalsOf<Fields extends object>(fields: Fields) {
  const entries = Object.entries(fields).map(([name, value]) => [name, signal(value)]);
  return Object.fromEntries(entries) as { [Name in keyof Fields]-?: WritableSignal<Fields[Name]> };
}
