import { DestroyRef, computed, inject, signal } from '@angular/core';
import { Upload, type UploadPlan } from './upload';

export interface UploadsOptions {
  /** Files stand beside each other here. Otherwise the one that was chosen last holds. */
  holdsMany?: boolean;
}

/** What one place of a screen has on its way into the storage; `<app-uploads>` shows it there. It ends with its screen. */
export class Uploads {
  private readonly life = inject(DestroyRef);
  private readonly running = signal<readonly Upload[]>([]);
  private readonly choosing = new Set<Promise<unknown>>();
  /** Choices are numbered. What was chosen before this one counts no more. */
  private oldest = 0;
  private newest = 0;
  private drops = 0;

  /** Also those that wait for another try. */
  readonly all = this.running.asReadonly();
  readonly isBusy = computed(() => this.all().some(({ percent }) => percent() !== undefined));
  readonly hasFailed = computed(() => this.all().some(({ percent }) => percent() === undefined));

  constructor(private readonly options: UploadsOptions = {}) {
    this.life.onDestroy(() => this.drop());
  }

  /** Uploads what the user is choosing, if they come to a choice. */
  add(choice: Promise<UploadPlan | undefined>): Promise<void> {
    const number = ++this.newest;
    const adding: Promise<void> = choice
      .then((plan) => plan && this.start(plan, number))
      .finally(() => this.choosing.delete(adding));
    this.choosing.add(adding);
    return adding;
  }

  start(plan: UploadPlan, number = ++this.newest): void {
    if (number < this.oldest) return;
    const upload: Upload = new Upload(plan, () => this.remove(upload));
    const others = this.all();
    this.running.set(this.options.holdsMany ? [...others, upload] : [upload]);
    upload.send();
    if (this.options.holdsMany) return;
    this.oldest = number;
    others.forEach((other) => other.stop());
  }

  /** Gives up one file, or all. */
  drop(upload?: Upload): void {
    this.drops++;
    if (!upload) this.oldest = this.newest + 1;
    for (const given of upload ? [upload] : this.all()) {
      this.remove(given);
      given.stop();
    }
  }

  /**
   * For what needs the files: tries the failed ones again and waits for all. False if one has failed once more or was
   * given up meanwhile, or if the screen is gone.
   */
  async settled(): Promise<boolean> {
    const { drops } = this;
    while (!this.isEmpty()) {
      await Promise.all(this.choosing);
      this.all().forEach((upload) => upload.send());
      const outcomes = await Promise.all(this.all().map(({ outcome }) => outcome));
      if (!outcomes.every(Boolean)) return false;
    }
    return drops === this.drops && !this.life.destroyed;
  }

  isEmpty(): boolean {
    return !this.choosing.size && !this.all().length;
  }

  private remove(upload: Upload): void {
    this.running.update((uploads) => uploads.filter((other) => other !== upload));
  }
}

/** `settled` for a form with several places. */
export async function allSettled(...places: Uploads[]): Promise<boolean> {
  const outcomes = await Promise.all(places.map((place) => place.settled()));
  if (!outcomes.every(Boolean)) return false;
  return places.every((place) => place.isEmpty()) || allSettled(...places);
}
