import { computed, signal } from '@angular/core';
import { mergeLabels, type LabelPlace } from '@/records/labels';
import { GlobalData } from '@/services/core/global-data';

const NAME_KEY = 'currentLabelName';

/** Where the strips that offer single identities remember the chosen one's code. */
export const LABEL_KEY = 'currentLabelCode';

/** The name of the choice that stands for all of the user's labels. It is never remembered. */
export const ALL_LABELS = 'all';

/** A user's identities merged by label name, one of them chosen. All strips remember one and the same name. */
export class LabelChoice<Identity extends LabelPlace> {
  private readonly chosenName = signal<string | undefined>(undefined);

  readonly name = this.chosenName.asReadonly();
  readonly entries = computed(() => mergeLabels(this.identities()));
  /** What `app-label-strip` shows for the entries. */
  readonly chips = computed(() => this.entries().map(({ labelName }) => ({ key: labelName, text: labelName })));
  /** The codes that the chosen name stands for. */
  readonly codes = computed(() =>
    this.identities()
      .filter(({ labelName }) => this.name() === ALL_LABELS || labelName === this.name())
      .map(({ labelCode }) => labelCode),
  );

  constructor(private readonly identities: () => readonly Identity[]) {}

  select(name: string): void {
    this.chosenName.set(name);
    if (name !== ALL_LABELS) GlobalData.setStorageItem(NAME_KEY, name);
  }

  /**
   * Chooses the remembered label, else the first. Answers whether there was one to choose.
   * `ownName` is a choice that only this strip offers beside the labels.
   */
  selectDefault(ownName?: string): boolean {
    const remembered = GlobalData.getStorageItem(NAME_KEY);
    const entry = this.entries().find(({ labelName }) => labelName === remembered) ?? this.entries().at(0);
    if (entry) this.select(remembered === ownName ? ownName : entry.labelName);
    else this.chosenName.set(undefined);
    return !!entry;
  }
}
