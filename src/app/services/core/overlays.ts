import { DOCUMENT, Injectable, Injector, inject, signal } from '@angular/core';
import type { ToastOptions } from '@ionic/core';
import { BLOCKING_OVERLAYS, WITHDRAWN } from './covers';
import { fetchCode } from './missing-code';
import type { OverlayKit } from './overlay-kit';

const TOAST_MS = 3000;
/** Long enough to read it and to reach its button. */
const LINK_TOAST_MS = 6000;
const LOADING_SECONDS = 10;

export type ToastPosition = 'top' | 'middle' | 'bottom';

/** Everything that lies above the pages. Messages are always shown as text, never as markup. */
@Injectable({ providedIn: 'root' })
export class Overlays {
  private readonly document = inject(DOCUMENT);
  private readonly injector = inject(Injector);
  /** The loading indicators that were asked for and not yet dismissed, newest last. */
  private indicators: Promise<HTMLIonLoadingElement>[] = [];
  /** The texts of the toasts that are on screen or on their way there, and where their buttons lead by now. */
  private readonly toasted = new Map<string, (() => unknown) | undefined>();
  private clearings = 0;
  private readonly beingCreated = signal(0);

  /** How many modals and alerts were asked for and are not there yet. */
  readonly arriving = this.beingCreated.asReadonly();

  /** Call it early too: the message about a lost network can't be fetched over that network. */
  async loadKit(): Promise<OverlayKit> {
    return this.injector.get((await fetchCode(() => import('./overlay-kit'))).OverlayKit);
  }

  /** A text that is still on screen isn't shown again. */
  showToast(message: string | null | undefined, position: ToastPosition = 'top', duration = TOAST_MS): void {
    this.dismissLoading();
    if (!message) return console.warn('此处可能发生了错误，无消息内容');
    // Another user may send an object for a text, and Ionic would draw one of the right shape as elements.
    this.toast({ message: String(message), position, duration });
  }

  /** Tells of news that the user can follow or leave. Nobody has waited for them, so a loading indicator stays. */
  showNews(message: string, follow: () => unknown): void {
    const buttons = [{ text: '查看', handler: () => void this.toasted.get(message)?.() }];
    this.toast({ message, buttons, position: 'top', duration: LINK_TOAST_MS }, follow);
  }

  showAlert(header: string, message: string | undefined): void {
    this.dismissLoading();
    void this.present(async () => (await this.loadKit()).alerts.create({ header, message, buttons: ['确认'] }));
  }

  /** Asks yes or no. Closed in any other way, it counts as no; `withdrawal` is such a way. */
  async confirm(
    header: string,
    message: string,
    yes = '确认',
    no = '取消',
    withdrawal?: AbortSignal,
  ): Promise<boolean> {
    return (await this.choose(header, message, yes, no, withdrawal)) === 'yes';
  }

  /** For a question whose "no" acts too. Closed in any other way, it answers nothing. */
  async choose(
    header: string,
    message: string,
    yes: string,
    no: string,
    withdrawal?: AbortSignal,
  ): Promise<'yes' | 'no' | undefined> {
    const buttons = [
      { text: no, role: 'cancel' },
      { text: yes, role: 'confirm' },
    ];
    const create = async () => (await this.loadKit()).alerts.create({ header, message, buttons });
    const closed = await this.present(create, withdrawal);
    return closed?.role === 'confirm' ? 'yes' : closed?.role === 'cancel' ? 'no' : undefined;
  }

  showLoading(message?: string, seconds = LOADING_SECONDS): void {
    const indicator = this.loadKit().then(({ loadings }) => loadings.create({ message, duration: seconds * 1000 }));
    this.indicators.push(indicator);
    void indicator.then(async (element) => {
      if (!this.indicators.includes(indicator)) return element.remove();
      void element.present();
      await element.onDidDismiss();
      this.revealPages();
      this.indicators = this.indicators.filter((other) => other !== indicator);
    });
  }

  dismissLoading(): void {
    void this.indicators.pop()?.then((element) => element.dismiss());
  }

  /** Closes the top modal, if there is one. Await it before opening the next. */
  async dismissModal(): Promise<void> {
    // Ionic's `getTop` misses a modal that is on screen already but still being presented.
    await [...this.document.querySelectorAll<HTMLIonModalElement>('ion-app > ion-modal')].at(-1)?.dismiss();
  }

  /** Closes all modals, alerts and loading indicators, also those that are still on their way. Toasts stay. */
  async dismissAll(): Promise<void> {
    this.clearings++;
    this.indicators = [];
    const open = this.document.querySelectorAll<HTMLIonModalElement>(BLOCKING_OVERLAYS);
    await Promise.all([...open].map((overlay) => overlay.dismiss()));
  }

  /** Shows an overlay and answers how it was closed; nothing if `dismissAll` or its withdrawal overtook it. */
  async present<Result>(
    create: () => Promise<HTMLIonModalElement | HTMLIonAlertElement>,
    withdrawal?: AbortSignal,
  ): Promise<{ data?: Result; role?: string } | undefined> {
    const { clearings } = this;
    this.beingCreated.update((count) => count + 1);
    const overlay = await create().finally(() => this.beingCreated.update((count) => count - 1));
    if (clearings !== this.clearings || withdrawal?.aborted) return void overlay.remove();
    withdrawal?.addEventListener('abort', () => overlay.isConnected && void overlay.dismiss(undefined, WITHDRAWN));
    void overlay.present();
    return overlay.onDidDismiss<Result>().finally(() => this.revealPages());
  }

  private toast(options: ToastOptions & { message: string }, follow?: () => unknown): void {
    const { message } = options;
    const isShown = this.toasted.has(message);
    this.toasted.set(message, follow);
    if (!isShown) void this.presentToast(options).finally(() => this.toasted.delete(message));
  }

  private async presentToast(options: ToastOptions): Promise<void> {
    const toast = await (await this.loadKit()).toasts.create(options);
    await toast.present();
    await toast.onWillDismiss();
  }

  /** When two overlays close at once, each leaves this to the other, and screen readers would never get the pages back. */
  private revealPages(): void {
    if (this.document.querySelector(`:is(${BLOCKING_OVERLAYS}):not(.overlay-hidden)`)) return;
    this.document.querySelector('ion-router-outlet')?.removeAttribute('aria-hidden');
  }
}
