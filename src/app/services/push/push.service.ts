import { Injectable, Injector, inject } from '@angular/core';
import { Subject, fromEvent, merge, type Observable } from 'rxjs';
import { fetchCode, noteFailure } from '@/services/core/missing-code';
import { NativeService } from '@/services/native/native.service';
import { DravelonPlugin, type PushPacket } from '@/services/native/plugins/dravelon-plugin';
import type { PushDispatcher } from './push-dispatcher';

/** A page needs a moment after the screen was off, before anything opens or closes on it. */
const REPLAY_DELAY_MS = 500;

/** Where every push enters the app. What it leads to is up to `PushDispatcher`, which stays out of the first load. */
@Injectable({ providedIn: 'root' })
export class PushService {
  private readonly injector = inject(Injector);
  private readonly native = inject(NativeService);
  private readonly openings = new Subject<void>();
  private dispatcher?: Promise<PushDispatcher>;
  private isListening = false;
  private logouts = 0;

  /** The push line may be open again: what was sent to the user meanwhile is lost. The shell never tells of its own. */
  readonly lineOpened: Observable<unknown> = merge(this.openings, fromEvent(window, 'online'));

  /** Replays what the shell kept while the app was away. */
  loadPushMessage(): void {
    const { logouts } = this;
    this.native.loadPushMessage(null).subscribe(({ result }) => {
      if (result) setTimeout(() => this.withDispatcher((push) => push.replay(result), logouts), REPLAY_DELAY_MS);
    });
  }

  /** Listens to the shell, once for each login. In a browser `MqttServiceImpl` delivers instead. */
  addPushMessageListener(): void {
    const { logouts } = this;
    this.native.isMobile().subscribe((isShell) => {
      if (!isShell || this.isListening || logouts !== this.logouts) return;
      this.isListening = true;
      DravelonPlugin.addListener('onPushMessage', (packet) => this.onPushMessageProc(packet)).catch(console.warn);
      this.prepare().catch(noteFailure);
    });
  }

  /** For the logout: nothing that was meant for this user reaches the next. */
  removePushMessageListener(): void {
    this.logouts++;
    this.isListening = false;
    this.native.removeAllListeners();
    if (this.dispatcher) this.withDispatcher((push) => push.forgetUser());
  }

  onPushMessageProc(packet: PushPacket): void {
    this.withDispatcher((push) => push.dispatch(packet));
  }

  /** For the connection in a browser. */
  noteLineOpened(): void {
    this.openings.next();
  }

  /** Fetches the code that pushes need, so that the first offer doesn't wait for it. */
  prepare(): Promise<PushDispatcher> {
    return (this.dispatcher ??= fetchCode(() => import('./push-dispatcher')).then(
      (code) => this.injector.get(code.PushDispatcher),
      (failure) => {
        this.dispatcher = undefined;
        throw failure;
      },
    ));
  }

  private withDispatcher(run: (dispatcher: PushDispatcher) => unknown, logouts = this.logouts): void {
    this.prepare()
      .then((dispatcher) => logouts === this.logouts && run(dispatcher))
      .catch(noteFailure);
  }
}
