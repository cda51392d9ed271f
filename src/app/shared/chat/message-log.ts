import { signal } from '@angular/core';
import type { Page, PageQuery } from '@/records/api-response';
import type { Answer } from '@/services/core/http.service';
import { Reading } from '../reading';
import { readRow, type ChatMessage, type StoredMessage } from './chat-message';

const NEWEST: PageQuery = { pageNum: 1, pageSize: 100, total: 0, orderByColumn: 'create_time', isAsc: 'desc' };

/** The messages of one chat, oldest first: each once, in whatever order loads, sends and socket lines bring it. */
export class MessageLog {
  private readonly shown = signal<ChatMessage[]>([]);
  /** The messages that came by a send or over the socket. */
  private readonly added = new WeakSet<ChatMessage>();
  /** An answer that was on its way may still hold them. */
  private readonly withdrawn = new Set<string>();

  readonly reading = new Reading(() => this.loadPage(NEWEST), { isQuiet: true });
  readonly messages = this.shown.asReadonly();

  constructor(private readonly loadPage: (query: PageQuery) => Answer<Page<StoredMessage>>) {}

  /** Nothing before the first answer, when any message may be in the log. */
  knownIds(): ReadonlySet<string> | undefined {
    return this.reading.value() && new Set(this.shown().map(({ id }) => id));
  }

  /** The message that says just this, and is none of those with these ids. */
  findSince(before: ReadonlySet<string>, line: Omit<ChatMessage, 'id'>): ChatMessage | undefined {
    return this.shown().find((message) => !before.has(message.id) && isSame({ ...line, id: '' }, message));
  }

  async load(): Promise<void> {
    const before = this.shown();
    const page = await this.reading.reload();
    if (!page) return;
    const rows = page.rows.flatMap((row) => readRow(row) ?? []).reverse();
    const newRows = rows.filter((row) => !before.some(({ id }) => id === row.id));
    // What came while the answer was on its way may or may not be in it.
    const missing = this.shown().filter((message) => {
      const isLate = this.added.has(message) && !before.includes(message);
      return isLate && !(message.id ? rows : newRows).some((row) => isSame(message, row));
    });
    this.shown.set([...rows, ...missing].filter(({ id }) => !this.withdrawn.has(id)));
  }

  add(message: ChatMessage): void {
    const isKnown = message.id && this.shown().some((other) => isSame(message, other));
    if (isKnown) return;
    this.added.add(message);
    this.shown.update((messages) => [...messages, message]);
  }

  remove(id: string): void {
    this.withdrawn.add(id);
    this.shown.update((messages) => messages.filter((message) => message.id !== id));
  }
}

/** A line without an id can be recognised only by what it says. */
function isSame(message: ChatMessage, other: ChatMessage): boolean {
  if (message.fromUserId !== other.fromUserId) return false;
  return message.id ? message.id === other.id : JSON.stringify(message.data) === JSON.stringify(other.data);
}
