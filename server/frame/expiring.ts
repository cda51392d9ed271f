/** Short-lived values by key. They stay in memory, so a refused operation does not take back a counted try. */
export class Expiring<T> {
  private readonly entries = new Map<string, { value: T; expires: number }>();

  constructor(private readonly lifetime: number) {}

  set(key: string, value: T): void {
    this.dropExpired();
    this.entries.delete(key);
    this.entries.set(key, { value, expires: Date.now() + this.lifetime });
  }

  get(key: string): T | undefined {
    this.dropExpired();
    return this.entries.get(key)?.value;
  }

  delete(key: string): void {
    this.entries.delete(key);
  }

  deleteWhere(test: (key: string) => boolean): void {
    [...this.entries.keys()].filter(test).forEach((key) => this.entries.delete(key));
  }

  /** Oldest first. */
  all(): T[] {
    this.dropExpired();
    return [...this.entries.values()].map(({ value }) => value);
  }

  private dropExpired(): void {
    for (const [key, { expires }] of this.entries) {
      if (expires > Date.now()) return;
      this.entries.delete(key);
    }
  }
}
