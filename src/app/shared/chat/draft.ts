import { computed, effect, inject, signal, untracked } from '@angular/core';
import type { Data } from '@/records/api-response';
import type { ChatContent } from '@/records/chat';
import { Utils } from '@/services/utils/utils';
import { Wish } from '../wish';
import { Attachments } from './attachments';
import type { ChatMessage } from './chat-message';
import type { ChatSubject } from './chat-options';
import { ChatRecorder, type Take } from './chat-recorder';
import { ChatRoom } from './chat-room';

/** A message on its way into the log. */
export interface SentMessage {
  line: Omit<ChatMessage, 'id'> & { relationId: string };
  take?: Take;
  /** The one of the draft's files that it carries. */
  file?: ChatContent;
  /** The ids that the log showed before the first try, if it had been read. */
  before?: ReadonlySet<string>;
}

/** What the user has composed for one chat and the server has not yet stored. */
export class Draft {
  readonly txt = signal('');
  /** How much of the text's front is on its way. It comes back into the field if it can't be sent. */
  readonly leaving = signal(0);
  readonly field = computed(() => this.txt().slice(this.leaving()));
  /** Uploaded already, each with its words. One stays here only when storing failed, and then goes with the next send. */
  readonly files = signal<readonly ChatContent[]>([]);
  readonly attachments = new Attachments();
  readonly recorder: ChatRecorder;
  readonly wish = new Wish<Data<string>>();
  /** What was sent last, while it has had no answer. */
  readonly unanswered = signal<SentMessage | undefined>(undefined);
  /** How many characters have left the front of the field. */
  private taken = 0;

  /** A question and an order may have the same id. */
  constructor(
    readonly about: ChatSubject,
    readonly relationId: string,
  ) {
    this.recorder = new ChatRecorder(about === 'question');
    const [room, utils] = [inject(ChatRoom), inject(Utils)];
    const { pictures, files } = this.attachments;
    const isBroken = computed(() => [...pictures.all(), ...files.all()].some(({ percent }) => percent() === undefined));
    // Whoever has left the chat would take the file for sent.
    effect(() => {
      if (isBroken() && !untracked(() => room.guestOf(relationId))) utils.showToast('附件未发出，请回到对话重试');
    });
  }

  write(text: string): void {
    this.txt.update((txt) => txt.slice(0, this.leaving()) + text);
  }

  /** What stands in the field now, as far as it still does when the answered function is called. */
  mark(): () => string {
    const [txt, taken] = [this.txt(), this.taken];
    return () => {
      const rest = txt.slice(this.taken - taken);
      return this.txt().startsWith(rest) ? rest : '';
    };
  }

  /** Videos and documents say their names. A picture takes these words along. */
  attach(file: ChatContent, words: string): void {
    if (!file.txt) this.takeOut(words);
    this.files.update((files) => [...files, { ...file, txt: file.txt || words }]);
  }

  /** Gives up the files that could not be sent, but not the words of pictures. */
  detach(): void {
    const words = this.files().map(({ pic, txt }) => (pic && txt) || '');
    this.txt.update((txt) => words.join('') + txt);
    this.files.set([]);
  }

  /** Whether a message still says what is to be sent. */
  holds({ file, line }: SentMessage): boolean {
    return file ? this.files().includes(file) : this.txt().startsWith(line.data.txt);
  }

  /** What was typed while the message was on its way stays. */
  clear({ file, line }: SentMessage): void {
    if (file) this.files.update((files) => files.filter((other) => other !== file));
    else this.takeOut(line.data.txt);
    this.giveUp();
  }

  /** Whatever is said next is said anew. */
  giveUp(): void {
    this.wish.end();
    this.unanswered.set(undefined);
  }

  private takeOut(words: string): void {
    if (!this.txt().startsWith(words)) return;
    this.taken += words.length;
    this.leaving.update((length) => Math.max(0, length - words.length));
    this.txt.update((txt) => txt.slice(words.length));
  }
}
