import { io, type Socket } from 'socket.io-client';
import { LONGEST_OPENING_MS, openingLimit } from '@/services/core/pace';

const FIRST_RETRY_MS = 500;
const LONGEST_RECONNECTION_MS = 1000;
const LONGEST_RETRY_MS = 15_000;
/** A connection that has lasted this long was a success, and the delays start afresh. */
const SETTLED_MS = 10_000;
const FLUSH_MS = 5000;

/** A socket that stays open until it is closed here or the server refuses its login. */
export class Line<In extends object, Out extends object> {
  readonly socket: Socket<In, Out>;
  private isWanted = true;
  /** How long it stays open once it was closed here. */
  private closingMs = 0;
  private retryMs = FIRST_RETRY_MS;
  /** The one thing that is waited for: a retry, a connection to settle, or held messages to leave. */
  private timer?: ReturnType<typeof setTimeout>;
  /** Who is back in a network doesn't wait for an attempt that was made over the dead line. */
  private readonly tryNow = () => {
    if (this.socket.active && !this.socket.connected) this.socket.disconnect().connect();
  };

  /** `auth` is asked at every opening. */
  constructor(url: string, auth: () => object) {
    this.socket = io(url, {
      forceNew: true,
      transports: ['websocket', 'polling'],
      tryAllTransports: true,
      withCredentials: false,
      reconnectionDelay: FIRST_RETRY_MS,
      reconnectionDelayMax: LONGEST_RECONNECTION_MS,
      // Whoever opens a line has just heard of the room, so it isn't dead.
      timeout: LONGEST_OPENING_MS,
      auth: (send) => send(auth()),
    });
    addEventListener('online', this.tryNow);
    // Left to itself, the library stays with polling for good after a web socket that broke at its opening, and there
    // nobody learns of a lost answer. Begun with polling, it changes over. And browsers hold back new web sockets after
    // many that have failed, as on a line that was dead for long.
    this.socket.io.on('reconnect_attempt', (attempt) => {
      this.socket.io.timeout(openingLimit());
      this.socket.io.opts.transports = attempt === 1 ? ['websocket'] : ['polling', 'websocket'];
    });
    this.socket.on('connect', () => {
      if (this.isWanted) this.after(SETTLED_MS, () => (this.retryMs = FIRST_RETRY_MS));
      else this.close(this.closingMs);
    });
    // The library comes back by itself after a lost transport, but not after a close by the server.
    this.socket.on('disconnect', (reason) => {
      if (reason !== 'io server disconnect' || !this.isWanted) return;
      this.after(this.retryMs, () => this.open());
      this.retryMs = Math.min(this.retryMs * 2, LONGEST_RETRY_MS);
    });
  }

  /** Whether it was closed here, be it still open for its last words. */
  get isClosed(): boolean {
    return !this.isWanted;
  }

  open(): void {
    if (this.isClosed) {
      clearTimeout(this.timer);
      // Whoever comes back begins anew, as after any close.
      if (this.socket.connected) this.socket.disconnect();
    }
    this.isWanted = true;
    addEventListener('online', this.tryNow);
    // Asking a socket that is already opening greets the server twice, which then hangs up.
    if (!this.socket.active) this.socket.connect();
  }

  /** An open line ends after `delayMs`. What was sent while it was still opening gets a moment to leave first. */
  close(delayMs = 0): void {
    this.isWanted = false;
    this.closingMs = delayMs;
    removeEventListener('online', this.tryNow);
    clearTimeout(this.timer);
    const isHolding = this.socket.active && this.socket.sendBuffer.length > 0;
    const waitMs = isHolding ? FLUSH_MS : this.socket.connected && delayMs;
    if (waitMs) this.after(waitMs, () => this.socket.disconnect());
    else this.socket.disconnect();
  }

  private after(delay: number, action: () => void): void {
    clearTimeout(this.timer);
    this.timer = setTimeout(action, delay);
  }
}
