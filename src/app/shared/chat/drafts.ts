import { Injectable, effect, inject, signal } from '@angular/core';
import type { ChatContent } from '@/records/chat';
import { GlobalData } from '@/services/core/global-data';

/** What the user has composed for one chat and the server has not yet stored. */
export class Draft {
  readonly txt = signal('');
  /** Uploaded already. It stays here only when storing failed, and then goes with the next send. */
  readonly attached = signal<Omit<ChatContent, 'txt'> | undefined>(undefined);

  attach({ txt, ...addresses }: ChatContent): void {
    if (txt) this.txt.set(txt);
    this.attached.update((attached) => ({ ...attached, ...addresses }));
  }

  /** What was typed while the message was on its way stays. */
  clear(sentText: string): void {
    this.txt.update((txt) => (txt.startsWith(sentText) ? txt.slice(sentText.length) : txt));
    this.attached.set(undefined);
  }
}

/** One draft for each chat, for as long as the login lasts. */
@Injectable({ providedIn: 'root' })
export class Drafts {
  private readonly profile = inject(GlobalData).userProfile;
  private readonly drafts = new Map<string, Draft>();

  constructor() {
    effect(() => this.profile().token || this.drafts.clear());
  }

  of(relationId: string): Draft {
    const key = `${this.profile().userId} ${relationId}`;
    const draft = this.drafts.get(key) ?? new Draft();
    this.drafts.set(key, draft);
    return draft;
  }
}
