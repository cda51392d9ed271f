import { computed, effect, inject, untracked } from '@angular/core';
import { firstValueFrom, tap } from 'rxjs';
import { isOk, isSilent } from '@/records/api-response';
import type { ChatContent } from '@/records/chat';
import type { ChatLine } from '@/records/net';
import { GlobalData } from '@/services/core/global-data';
import type { Answer } from '@/services/core/http.service';
import { RECORDING_FAILED_TEXT } from '@/services/media/media-records';
import { NetService } from '@/services/net/net.service';
import { ChatNotices } from '@/services/push/chat-notices';
import { Utils } from '@/services/utils/utils';
import { Confirm } from '../confirm';
import { Drafts } from '../drafts/drafts';
import { allOf, type Readable } from '../reading';
import { contentOf, gistOf, readLine, wordOf, type ChatMessage } from './chat-message';
import type { ChatOptions } from './chat-options';
import type { ChatRecorder } from './chat-recorder';
import { ChatRoom, type RoomGuest } from './chat-room';
import { Draft, type Said, type SentMessage } from './draft';
import { MessageLog } from './message-log';

/**
 * The conversation about one question or order; `<app-chat>` shows it. Another question gets another `Chat`,
 * so whatever is still on its way ends where it began.
 */
export class Chat<Extra extends object = object> implements RoomGuest, Readable {
  private readonly confirm = new Confirm();
  private readonly net = inject(NetService);
  private readonly notices = inject(ChatNotices);
  private readonly profile = inject(GlobalData).userProfile;
  private readonly room = inject(ChatRoom);
  private readonly utils = inject(Utils);
  private readonly userId = this.profile().userId;
  private readonly log = new MessageLog((query) => this.options.loadLog(query));
  /** Until the log has said what arrived while she was away. Later news refill no field that she has emptied. */
  private hasJustCome = false;

  readonly relationId: string;
  readonly draft: Draft;
  readonly recorder: ChatRecorder;
  readonly messages = this.log.messages;
  readonly status: Readable['status'];
  readonly error: Readable['error'];
  readonly hasOthersMessages = computed(() => this.messages().some((message) => !this.isOwn(message)));

  constructor(private readonly options: ChatOptions<Extra>) {
    const { about, relationId } = options;
    this.relationId = relationId;
    ({ status: this.status, error: this.error } = allOf(this.log.reading, ...options.subject));
    const drafts = inject(Drafts);
    const isIts = (draft: Draft) => draft.about === about && draft.relationId === relationId;
    this.draft = drafts.find(Draft, isIts) ?? drafts.begin(() => new Draft(about, relationId));
    this.recorder = this.draft.recorder;
    // Who changes a line that had no answer, be it by writing the same anew, says another.
    effect(() => {
      const unanswered = this.draft.unanswered();
      if (unanswered && !this.draft.holds(unanswered)) untracked(() => this.draft.giveUp());
    });
  }

  isOwn({ fromUserId }: ChatMessage): boolean {
    return fromUserId === this.profile().userId;
  }

  /** Loads and listens until the answered function is called. */
  show(): () => void {
    const leave = this.room.enter(this);
    this.hasJustCome = true;
    void this.reload();
    return () => {
      this.recorder.stop();
      leave();
    };
  }

  async reload(isQuiet = false): Promise<void> {
    await Promise.all([this.loadLog(), ...this.options.subject.map((reading) => reading.reload())]);
    const refusal = this.error();
    if (refusal && !isQuiet && this.room.guestOf(this.relationId)) this.utils.showToast(refusal.message);
  }

  hearNotice(relationId: string): void {
    if (relationId === this.relationId) void this.reload(true);
    else this.options.hearOtherNotice?.(relationId);
  }

  receive(line: ChatLine): void {
    const message = readLine(line);
    const relationId = wordOf(line?.relationId);
    if (!message || !relationId) return;
    const isHere = relationId === this.relationId;
    // The user's own line comes from another device, or is an echo, which only its id gives away.
    if (isHere && (message.id || !this.isOwn(message))) this.log.add(message);
    if (this.isOwn(message)) return;
    if (isHere) this.options.hearLine?.(message);
    else this.options.switchTo?.(relationId);
  }

  /** A second tap finds nothing left to send. */
  async sendMessage(): Promise<void> {
    this.recorder.stop();
    this.draft.say();
    await this.draft.inTurn(() => this.postOutbox());
  }

  /** Sends a stored file. `words` are those that were written before it was picked. */
  async sendAttachment(file: ChatContent, words = this.draft.mark()): Promise<void> {
    this.draft.attach(file, words());
    await this.draft.inTurn(() => this.postOutbox());
  }

  async withdraw({ id }: ChatMessage): Promise<void> {
    const texts = { header: '撤销确认', message: '您确认撤销吗?', success: null };
    if (await this.confirm.run(this.following(this.options.withdraw({ id })), texts)) this.log.remove(id);
  }

  /** Reads all again when this request is refused: somebody else, or another device of the user, was first. */
  following<T>(request: Answer<T>): Answer<T> {
    return request.pipe(tap((answer) => isOk(answer) || void this.reload(true)));
  }

  private async loadLog(): Promise<void> {
    await this.log.load();
    const sent = this.draft.unanswered();
    const stored = sent?.before && this.log.findSince(sent.before, sent.line);
    if (stored) this.noteStored(sent, stored.id);
    // A later load, as at the socket's opening, knows better what has arrived.
    if (!this.hasJustCome || this.log.reading.isLoading()) return;
    this.hasJustCome = false;
    this.draft.takeBack();
  }

  /** What could not be sent before goes first. */
  private async postOutbox(): Promise<void> {
    for (const content of this.draft.outbox()) {
      await this.postMessage(content);
      if (this.draft.outbox().includes(content)) return;
    }
  }

  private async postMessage(content: Said): Promise<void> {
    const extra = this.options.extraFields();
    if (!extra) return;
    const data = contentOf(content);
    // Who stops at once has recorded nothing, which no other try would send.
    const take = (await content.take)?.size ? content.take : undefined;
    if (take) data.voice = (await this.recorder.upload(take)) ?? '';
    // An upload may outlast the login of whoever began it.
    if (this.profile().userId !== this.userId) return;
    const isEmpty = !take && !gistOf(data);
    if (isEmpty) this.draft.drop(content);
    if (isEmpty || (take && !data.voice)) return this.utils.showToast(RECORDING_FAILED_TEXT);

    const { userId, userName, avatar } = this.profile();
    const sender = { fromUserId: userId ?? '', fromUserName: userName ?? '', fromUserAvatar: avatar ?? '' };
    const line = { relationId: this.relationId, ...sender, ...extra, data };
    const sent = { line, content, before: this.draft.unanswered()?.before ?? this.log.knownIds() };
    this.draft.unanswered.set(undefined);
    const message = { ...line, content: JSON.stringify(data) };
    const request = this.draft.wish.post(this.options.store, message, { words: data });
    const answer = await firstValueFrom(this.following(request));
    if (isSilent(answer)) this.draft.unanswered.set(sent);
    if (isOk(answer)) this.noteStored(sent, wordOf(answer.data));
    else this.utils.showToast(answer.msg);
  }

  private noteStored(sent: SentMessage, id: string): void {
    const { line } = sent;
    this.log.add({ ...line, id, createTime: Date.now() });
    this.relay({ ...line, id });
    this.draft.clear(sent);
    void this.notify();
  }

  /** The id lets the other side see that a line is in the log which it has just loaded. */
  private relay(line: ChatLine & { id: string }): void {
    const onScreen = this.room.guestOf(this.relationId);
    if (!onScreen) return;
    this.net.sendChat(line);
    // The user may have left and come back while this was on its way.
    if (onScreen !== this) onScreen.receive(line);
  }

  private async notify(): Promise<void> {
    const { to, push } = await this.options.notice();
    if (to) this.notices.send(to, push);
  }
}
