import { Injectable } from '@angular/core';

/** Push in a browser. Not built yet: it connects to nothing. */
@Injectable({ providedIn: 'root' })
export class MqttServiceImpl {
  init(_login: { userId: string; token: string }): void {}
  destroyConnection(): void {}
}
