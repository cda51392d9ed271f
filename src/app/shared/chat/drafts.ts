import {
  EnvironmentInjector,
  Injectable,
  effect,
  inject,
  runInInjectionContext,
  signal,
  untracked,
} from '@angular/core';
import type { Data } from '@/records/api-response';
import type { ChatContent } from '@/records/chat';
import { GlobalData } from '@/services/core/global-data';
import { Wish } from '../wish';
import { Attachments } from './attachments';
import type { ChatMessage } from './chat-message';
import type { Take } from './chat-recorder';

/** A message on its way into the log. */
export interface SentMessage {
  line: Omit<ChatMessage, 'id'> & { relationId: string };
  take?: Take;
  /** The ids that the log showed before the first try, if it had been read. */
  before?: ReadonlySet<string>;
}

/** What the user has composed for one chat and the server has not yet stored. */
export class Draft {
  readonly txt = signal('');
  /** Uploaded already. It stays here only when storing failed, and then goes with the next send. */
  readonly attached = signal<Omit<ChatContent, 'txt'> | undefined>(undefined);
  readonly attachments = new Attachments();
  readonly wish = new Wish<Data<string>>();
  /** What was sent last, while it has had no answer. */
  readonly unanswered = signal<SentMessage | undefined>(undefined);

  attach({ txt, ...addresses }: ChatContent): void {
    if (txt) this.txt.set(txt);
    this.attached.update((attached) => ({ ...attached, ...addresses }));
  }

  /** What was typed while the message was on its way stays. */
  clear(sentText: string): void {
    this.txt.update((txt) => (txt.startsWith(sentText) ? txt.slice(sentText.length) : txt));
    this.attached.set(undefined);
    this.giveUp();
  }

  /** Whatever is said next is said anew. */
  giveUp(): void {
    this.wish.end();
    this.unanswered.set(undefined);
  }
}

/** One draft for each chat, for as long as the login lasts. */
@Injectable({ providedIn: 'root' })
export class Drafts {
  private readonly profile = inject(GlobalData).userProfile;
  private readonly injector = inject(EnvironmentInjector);
  private readonly drafts = new Map<string, Draft>();

  constructor() {
    effect(() => this.profile().token || untracked(() => this.clear()));
  }

  of(relationId: string): Draft {
    const key = `${this.profile().userId} ${relationId}`;
    // A message goes out also when its sender has left the chat, so its uploads don't end with a screen.
    const draft = this.drafts.get(key) ?? runInInjectionContext(this.injector, () => new Draft());
    this.drafts.set(key, draft);
    return draft;
  }

  private clear(): void {
    this.drafts.forEach(({ attachments }) => attachments.drop());
    this.drafts.clear();
  }
}
