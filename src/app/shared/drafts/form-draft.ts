import { computed, signal, type Signal, type Type, type WritableSignal } from '@angular/core';
import type { Maybe } from '@/basics/values';
import type { RecordSave } from '../record-save';
import type { Drafts } from './drafts';

/** A form about one record, which can be left and taken up again while the record changes elsewhere. */
export abstract class FormDraft<Fields extends object, Stored> {
  private readonly origin = signal<Partial<Fields>>({});
  private readonly written = computed(() => changesOf(this.origin(), this.read()));
  private readonly wasLeft = signal(false);
  private readonly hasClash = signal(false);

  /** Missing for a new record until it is saved. */
  abstract readonly id: Signal<string | undefined>;
  abstract readonly record: Pick<RecordSave<object>, 'isUnanswered' | 'isStored'>;
  protected abstract readonly fields: { [Name in keyof Fields]: WritableSignal<Fields[Name]> };
  /** The record as it was read last; none for one that is new here. */
  stored?: Stored;
  /** Until it is saved for good. */
  readonly isNew = signal(true);

  /** Whether nothing would be lost with it. */
  readonly isUntouched = computed(() => !Object.keys(this.written()).length && !this.holdsMore());
  /** Whether it shows what was written before its user left it. */
  readonly isResumed = computed(() => this.wasLeft() && !this.isUntouched());
  /** Whether one of the written fields was changed elsewhere too, which a save would undo. */
  readonly clashes = this.hasClash.asReadonly();

  /** What the fields begin with: those of a new record, if none is stored. */
  protected abstract fieldsOf(stored?: Stored): Fields;
  /** Whether it holds more than its fields, such as an upload. */
  protected abstract holdsMore(): boolean;

  read(): Fields {
    const entries = Object.entries<WritableSignal<unknown>>(this.fields);
    return Object.fromEntries(entries.map(([name, field]) => [name, field()])) as Fields;
  }

  /** Takes over what is stored by now, but in place of nothing that was written. */
  resume(stored?: Stored): void {
    this.wasLeft.set(true);
    if (!stored) return;
    const written = this.written();
    const changed = changesOf(this.origin(), this.fieldsOf(stored));
    if (Object.keys(changesOf(changed, written)).some((name) => name in changed)) this.hasClash.set(true);
    this.begin(stored, written);
  }

  /** For the end of a constructor. */
  protected begin(stored?: Stored, written: Partial<Fields> = {}): void {
    const fields = this.fieldsOf(stored);
    if (stored) this.isNew.set(false);
    this.stored = stored;
    this.noteStored(fields);
    for (const [name, value] of Object.entries({ ...fields, ...written }))
      this.fields[name as keyof Fields].set(value as Fields[keyof Fields]);
  }

  /** The server holds these fields now. What was written since is still to be saved. */
  noteStored(fields: Fields): void {
    this.origin.set(fields);
  }
}

/** The form that was left unfinished, for the record with this id or for a new one; else one that is begun now. */
export function takeUp<Form extends FormDraft<object, Stored>, Stored>(
  drafts: Drafts,
  kind: Type<Form>,
  { id, stored, create }: { id: Maybe<string>; stored?: Stored; create: () => Form },
): Form {
  const left = drafts.find(kind, (form) => (id ? form.id() === id : form.isNew()));
  if (!left || left.isUntouched()) {
    if (left) drafts.drop(left);
    return drafts.begin(create);
  }
  left.resume(stored);
  return left;
}

/** The fields of `now` that differ from those of `before`. */
function changesOf<Fields extends object>(before: object, now: Fields): Partial<Fields> {
  const textOf = (fields: object, name: string) => JSON.stringify(Reflect.get(fields, name));
  const changed = Object.entries(now).filter(([name]) => textOf(before, name) !== textOf(now, name));
  return Object.fromEntries(changed) as Partial<Fields>;
}
