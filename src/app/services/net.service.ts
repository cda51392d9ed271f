import { Injectable } from '@angular/core';

/** The room socket. Not built yet: there is nothing to reconnect. */
@Injectable({ providedIn: 'root' })
export class NetService {
  reconnect(): void {}
}
