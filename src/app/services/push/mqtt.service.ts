import { Injectable, inject } from '@angular/core';
import { NavigationCancel, NavigationEnd, NavigationError, Router } from '@angular/router';
import type { IClientOptions, MqttClient } from 'mqtt';
import { filter, firstValueFrom } from 'rxjs';
import { environment } from '@env/environment';
import { FirstCards } from '@/services/core/first-cards';
import { fetchCode, noteFailure } from '@/services/core/missing-code';
import { LONGEST_OPENING_MS, openingLimit } from '@/services/core/pace';
import { TOPIC_ROOT } from '@/records/push-messages';
import { PushService } from './push.service';
import { StateService } from '@/services/core/state.service';

interface Login {
  userId: string;
  token: string;
}

const MQTT_SERVICE_OPTIONS: IClientOptions = {
  protocol: environment.pushProtocol,
  hostname: environment.pushHost,
  port: environment.pushPort,
  path: environment.pushPath,
  clean: true,
  resubscribe: false,
  connectTimeout: LONGEST_OPENING_MS,
  reconnectPeriod: 4000,
  // The default keeps time in a worker from a blob, which the content policy forbids.
  timerVariant: 'native',
  // A hidden tab's timers run once a minute, so its pings are 120 s apart. A broker waits 1.5 times this long.
  keepalive: 100,
};

/** The push connection in a browser, where no shell holds one. It only listens, to the user's own topic. */
@Injectable({ providedIn: 'root' })
export class MqttServiceImpl {
  private readonly firstCards = inject(FirstCards);
  private readonly push = inject(PushService);
  private readonly router = inject(Router);
  private readonly state = inject(StateService);
  private login?: Login;
  private client?: MqttClient;
  private stopWatching?: () => void;

  /** Connects for this login, in place of any earlier one. */
  init(login: Login): void {
    this.destroyConnection();
    this.login = { ...login };
    this.keepTrying(this.login);
  }

  destroyConnection(): void {
    this.stopWatching?.();
    this.client?.removeAllListeners('message').end(true);
    this.client = this.login = undefined;
  }

  /** The library reconnects by itself, but first it must have arrived. */
  private keepTrying(login: Login): void {
    this.createConnection(login).catch((failure) => {
      noteFailure(failure);
      setTimeout(() => login === this.login && this.keepTrying(login), MQTT_SERVICE_OPTIONS.reconnectPeriod);
    });
  }

  private async createConnection(login: Login): Promise<void> {
    // The library is large: the page that is on its way comes first, and so do its first cards.
    if (this.router.currentNavigation()) await firstValueFrom(this.router.events.pipe(filter(isNavigationOver)));
    await this.firstCards.wait();
    const [{ default: mqtt }, { watchLine }] = await Promise.all([
      fetchCode(() => import('mqtt')),
      fetchCode(() => import('./line-watch')),
      this.push.prepare(),
    ]);
    if (login !== this.login) return;

    const { pushUser, pushPassword } = environment;
    const [username, password] = pushPassword ? [pushUser, pushPassword] : [login.userId, login.token];
    const client = (this.client = mqtt.connect({ ...MQTT_SERVICE_OPTIONS, username, password }));
    this.stopWatching = watchLine(client);
    client.on('connect', () => this.doSubscribe(client, TOPIC_ROOT + login.userId));
    client.on('close', () => (client.options.connectTimeout = openingLimit()));
    client.on('error', ({ message }) => console.warn('MQTT', message));
    client.on('message', (_topic, payload) =>
      this.push.onPushMessageProc({ message: payload.toString(), time: Date.now() }),
    );
  }

  private doSubscribe(client: MqttClient, topic: string): void {
    client.subscribe(topic, { qos: 0 }, (error) => {
      if (error) return console.warn('MQTT', error.message);
      this.state.renewBusying();
      this.push.noteLineOpened();
    });
  }
}

function isNavigationOver(event: unknown): boolean {
  return [NavigationEnd, NavigationCancel, NavigationError].some((type) => event instanceof type);
}
