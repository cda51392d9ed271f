import { computed, signal } from '@angular/core';
import { mergeLabels, type LabelPlace } from '@/records/labels';
import { GlobalData } from '@/services/core/global-data';
import { OWN_CHOICES } from '@/services/core/own-choices';

/** The name of the choice that stands for all of the user's labels. It is never remembered. */
export const ALL_LABELS = 'all';

/** A user's identities merged by label name, one of them chosen. All strips remember one and the same name. */
export class LabelChoice<Identity extends LabelPlace> {
  private readonly chosenName = signal<string | undefined>(undefined);

  readonly name = this.chosenName.asReadonly();
  readonly entries = computed(() => mergeLabels(this.identities()));
  /** What `app-label-strip` shows. */
  readonly chips = computed(() => {
    const labels = this.entries().map(({ labelName }) => ({ key: labelName, text: labelName }));
    return this.lead && labels.length ? [this.lead, ...labels] : labels;
  });
  /** The codes that the chosen name stands for. */
  readonly codes = computed(() =>
    this.identities()
      .filter(({ labelName }) => this.name() === ALL_LABELS || labelName === this.name())
      .map(({ labelCode }) => labelCode),
  );

  /** `lead` is a choice that only this strip offers, ahead of the labels. */
  constructor(
    private readonly identities: () => readonly Identity[],
    private readonly lead?: { key: string; text: string },
  ) {}

  select(name: string): void {
    this.chosenName.set(name);
    if (name !== ALL_LABELS) GlobalData.setStorageItem(OWN_CHOICES.labelName, name);
  }

  /** Shows this label here alone, if it is offered: what other strips start from stays. Answers whether it is. */
  goTo(code: string | null): boolean {
    const identity = this.identities().find(({ labelCode }) => labelCode === code);
    if (identity) this.chosenName.set(identity.labelName);
    return !!identity;
  }

  /**
   * For identities that have just been read. Answers whether the choice has stayed, as it does while it is offered:
   * only without one does the remembered label count, which may be another strip's, and then the first.
   */
  keep(): boolean {
    const offered = this.chips().map(({ key }) => key);
    if (offered.some((name) => name === this.name())) return true;
    const remembered = GlobalData.getStorageItem(OWN_CHOICES.labelName);
    const name = offered.find((name) => name === remembered) ?? this.entries().at(0)?.labelName;
    if (name) this.select(name);
    else this.chosenName.set(undefined);
    return false;
  }
}
