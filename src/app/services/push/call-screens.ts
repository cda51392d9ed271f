import { Injectable, inject } from '@angular/core';
import { NativeService } from '@/services/native/native.service';
import { StateService } from '@/services/core/state.service';

/** An offer is known by its question, a call by the user at the other end. */
export type CallScreenKind = 'offer' | 'incoming' | 'outgoing';

/** An offer or a call, from its first ring to its outcome. Its page goes when it is over. */
export interface CallScreen {
  readonly kind: CallScreenKind;
  readonly id: string;
  readonly over: Promise<void>;
}

/** Knows which offer or call is open and with whom. The ring follows it, and the user is busy. */
@Injectable({ providedIn: 'root' })
export class CallScreens {
  private readonly native = inject(NativeService);
  private readonly state = inject(StateService);
  private readonly screens = new Map<CallScreen, () => void>();
  private ringing?: CallScreen;

  /** Counts from now on, so also while the page is still on its way. */
  open(kind: CallScreenKind, id: string): CallScreen {
    const letGo = this.state.holdBusying();
    let resolve!: () => void;
    const screen = { kind, id, over: new Promise<void>((done) => (resolve = done)) };
    this.screens.set(screen, () => {
      resolve();
      letGo();
    });
    if (kind !== 'outgoing') {
      this.ringing = screen;
      this.native.startRingtone();
    }
    return screen;
  }

  find(kind: CallScreenKind, id: string): CallScreen | undefined {
    return [...this.screens.keys()].find((screen) => screen.kind === kind && screen.id === id);
  }

  isOpen(screen: CallScreen): boolean {
    return this.screens.has(screen);
  }

  isRinging(screen: CallScreen): boolean {
    return screen === this.ringing;
  }

  /** One that is over already changes nothing. */
  close(screen: CallScreen): void {
    this.screens.get(screen)?.();
    this.screens.delete(screen);
    this.silence(screen);
  }

  closeAll(): void {
    [...this.screens.keys()].forEach((screen) => this.close(screen));
  }

  /** Stops the ring of this screen. Without one: the ring that the shell began for a push which is dropped. */
  silence(screen?: CallScreen): void {
    if (screen !== this.ringing) return;
    this.ringing = undefined;
    this.native.closeRingtone();
  }
}
