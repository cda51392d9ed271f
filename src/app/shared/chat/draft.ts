import { computed, effect, inject, signal } from '@angular/core';
import type { Data } from '@/records/api-response';
import type { ChatContent } from '@/records/chat';
import { Utils } from '@/services/utils/utils';
import { Wish } from '../wish';
import { Attachments } from './attachments';
import type { ChatMessage } from './chat-message';
import type { ChatSubject } from './chat-options';
import { ChatRecorder, type Take } from './chat-recorder';
import { ChatRoom } from './chat-room';

/** What is to be sent, with the note that was spoken for it. */
export interface Said extends ChatContent {
  take?: Take;
}

/** A message on its way into the log. */
export interface SentMessage {
  line: Omit<ChatMessage, 'id'> & { relationId: string };
  /** What it carries of the draft's outbox. */
  content: Said;
  /** The ids that the log showed before the first try, if it had been read. */
  before?: ReadonlySet<string>;
}

/** Words alone, while a file says its name in them. */
const isText = ({ pic, video, file, take }: Said) => !(pic || video || file || take);

/** What the user has composed for one chat and the server has not yet stored. */
export class Draft {
  private readonly room = inject(ChatRoom);

  /** What stands in the field. */
  readonly txt = signal('');
  /** What has been said, and files that are uploaded, each with its words. What can't be stored goes with the next send. */
  readonly outbox = signal<readonly Said[]>([]);
  readonly attachments = new Attachments();
  readonly recorder: ChatRecorder;
  readonly wish = new Wish<Data<string>>();
  /** What was sent last, while it has had no answer. */
  readonly unanswered = signal<SentMessage | undefined>(undefined);
  /** How many characters have left the front of the field. */
  private taken = 0;
  private queue = Promise.resolve();
  private readonly running = signal(0);

  readonly isSending = computed(() => this.running() > 0);
  readonly hasFiles = computed(() => !this.outbox().every(isText));

  /** A question and an order may have the same id. */
  constructor(
    readonly about: ChatSubject,
    readonly relationId: string,
  ) {
    this.recorder = new ChatRecorder(about === 'question');
    const utils = inject(Utils);
    const isStuck = computed(() => this.attachments.hasFailed() || (!!this.outbox().length && !this.isSending()));
    // Whoever has left the chat would take it for sent. At the top stands the reason.
    effect(() => {
      if (isStuck() && this.isLeft()) utils.showToast('有消息可能未发出，请回到对话查看', 'middle');
    });
  }

  /** Messages leave one after the other, also when their chat was left and opened again. */
  async inTurn(post: () => Promise<void>): Promise<void> {
    this.running.update((count) => count + 1);
    const turn = this.queue.then(post);
    this.queue = turn.catch(() => undefined);
    await turn.finally(() => {
      this.running.update((count) => count - 1);
      this.takeBack();
    });
  }

  /** Text and note leave their places at once, which belong to the next ones from now on. */
  say(): void {
    const said = { txt: this.txt(), take: this.recorder.clear() };
    this.takeOut(said.txt);
    if (said.txt || said.take) this.outbox.update((all) => [...all, said]);
  }

  /** What stands in the field now, as far as it still does when the answered function is called. */
  mark(): () => string {
    const [txt, taken] = [this.txt(), this.taken];
    return () => {
      const rest = txt.slice(this.taken - taken);
      return this.txt().startsWith(rest) ? rest : '';
    };
  }

  /** Videos and documents say their names. A picture takes these words along. A waiting note joins what has none itself. */
  attach(file: ChatContent, words: string): void {
    if (!file.txt) this.takeOut(words);
    const take = file.voice ? undefined : this.recorder.clear();
    this.outbox.update((all) => [...all, { ...file, txt: file.txt || words, take }]);
  }

  /** Gives up what could not be sent, but not what was written: that comes back into the field. */
  detach(): void {
    const words = this.outbox().map((content) => (content.video || content.file ? '' : content.txt));
    this.txt.update((txt) => words.join('') + txt);
    this.outbox.set([]);
  }

  /** Whether a message still says what is to be sent. */
  holds({ content, line }: SentMessage): boolean {
    const texts = [...this.outbox().filter(isText), { txt: this.txt() }];
    return this.outbox().includes(content) || (isText(content) && texts.some(({ txt }) => txt === line.data.txt));
  }

  /** It is stored. It may have come back into the field before that was known. */
  clear({ content, line }: SentMessage): void {
    if (this.outbox().includes(content)) this.drop(content);
    else if (this.txt() === line.data.txt) this.takeOut(line.data.txt);
    this.giveUp();
  }

  drop(content: Said): void {
    this.outbox.update((all) => all.filter((other) => other !== content));
  }

  /** Whatever is said next is said anew. */
  giveUp(): void {
    this.wish.end();
    this.unanswered.set(undefined);
  }

  /** A text that could not be sent, once she is there to see it, and unless the next one is being written already. */
  takeBack(): void {
    if (this.isSending() || this.isLeft() || this.txt()) return;
    const [content, ...more] = this.outbox();
    if (content && isText(content) && !more.length) this.detach();
  }

  private isLeft(): boolean {
    return !this.room.guestOf(this.relationId);
  }

  private takeOut(words: string): void {
    if (!this.txt().startsWith(words)) return;
    this.taken += words.length;
    this.txt.update((txt) => txt.slice(words.length));
  }
}
