import { settings } from '../frame/settings';
import { Kind, type Stored } from '../frame/store';

/** What each user has put into the storage, under the user's id. */
const usages = new Kind<Stored & { bytes: number }>('fileUsage', { owners: ['id'] });
/** What is arriving just now, or many uploads at once would each find room. */
const arriving = new Map<string, number>();

/** The share of one upload in its user's quota. */
export class Share {
  private bytes = 0;

  constructor(private readonly userId: string) {}

  /** Takes so many more bytes, if the quota has room for them. */
  take(bytes: number): boolean {
    const [stored, others] = [usages.get(this.userId)?.bytes ?? 0, arriving.get(this.userId) ?? 0];
    if (stored + others + bytes > settings.quotaMegabytes * 1_000_000) return false;
    this.move(bytes);
    return true;
  }

  /** Gives back what was taken, unless it is kept. */
  end(isKept: boolean): void {
    const { userId: id, bytes } = this;
    this.move(-bytes);
    if (isKept) usages.add({ id, bytes: (usages.get(id)?.bytes ?? 0) + bytes });
  }

  private move(bytes: number): void {
    this.bytes += bytes;
    const sum = (arriving.get(this.userId) ?? 0) + bytes;
    if (sum) arriving.set(this.userId, sum);
    else arriving.delete(this.userId);
  }
}
