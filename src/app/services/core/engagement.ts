import { DOCUMENT, Location } from '@angular/common';
import { Injectable, inject } from '@angular/core';
import { Covers } from './covers';
import { Overlays } from './overlays';

/** Whether a screen has its user at something. A text stands for true, and asks before leaving loses that for good. */
export type Engages = () => boolean | string;

const FORM_LOSS_TEXT = '填写的内容尚未保存，确认离开吗?';

/** Knows whether the user is at something, so that no page which opens by itself tears her away from it. */
@Injectable({ providedIn: 'root' })
export class Engagement {
  private readonly covers = inject(Covers);
  private readonly document = inject(DOCUMENT);
  private readonly location = inject(Location);
  private readonly overlays = inject(Overlays);
  private readonly screens = new Map<Engages, { element?: Element; loses: Engages }>();

  /** Screens say it with `onScreen({ engages, loses })`. Answers the way to end it. */
  begin(engages: Engages, element?: Element, loses = engages): () => void {
    this.screens.set(engages, { element, loses });
    return () => this.screens.delete(engages);
  }

  /** As the screens say it. */
  isAtScreen(): boolean {
    return [...this.screens.keys()].some((engages) => engages());
  }

  /** Also by what no screen has to say: anything open above the page, a text that is being written, a film or voice. */
  isEngaged(): boolean {
    return this.isAtScreen() || this.isCovered() || this.isWriting() || this.isPlaying();
  }

  /** The question to ask before the user leaves a lesson or a recording, which she can't come back to. */
  loss(): string | undefined {
    return [...this.screens.keys()].map((engages) => engages()).find((answer) => typeof answer === 'string');
  }

  /** For a way that the user has chosen, and that closes every modal: asks if something is lost by it. */
  async mayLeave(): Promise<boolean> {
    const losesForm = [...this.screens.values()].some(({ element, loses }) => element?.closest('ion-modal') && loses());
    const question = this.loss() ?? (losesForm && FORM_LOSS_TEXT);
    return !question || this.overlays.confirm('警示', question);
  }

  private isCovered(): boolean {
    const { arriving } = this.covers;
    return !!arriving.size || !!this.overlays.arriving() || !!this.covers.above(this.location.path()).length;
  }

  private isWriting(): boolean {
    const field = this.document.activeElement as HTMLInputElement | null;
    return !!field?.matches(':read-write') && !!(field.value ?? field.textContent);
  }

  private isPlaying(): boolean {
    return [...this.document.querySelectorAll('video, audio')].some((media) => !(media as HTMLMediaElement).paused);
  }
}
