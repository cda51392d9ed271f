import { inject } from '@angular/core';
import type { RoomMessage } from '@/records/board/room-message';
import { Sketchpad } from '@/services/sketchpad/sketchpad';
import { DocumentViewer } from '@/shared/board/document-viewer';
import type { Room, RoomConduct } from '../room/room';
import type { RoomCall } from '../room/room-call';
import { LessonExit } from './lesson-exit';
import { LessonTiming } from './lesson-timing';
import { RoomSubject } from './room-subject';

/** What the tutoring room adds to an entry: the question or call that it is about, a clock, and its own way out. */
export class Lesson implements RoomConduct {
  private readonly sketchpad = inject(Sketchpad);
  private readonly viewer = inject(DocumentViewer);

  readonly subject: RoomSubject;
  readonly timing: LessonTiming;
  readonly exit: LessonExit;

  constructor(
    room: Room,
    private readonly call: RoomCall,
  ) {
    let isLaidOut = false;
    this.subject = new RoomSubject(room, () => {
      if (this.exit.followEnd()) return;
      this.timing.autoTiming();
      if (!isLaidOut) this.layOutPicture();
      isLaidOut = true;
    });
    this.timing = new LessonTiming(room, this.subject);
    this.exit = new LessonExit(room, this.subject, this.timing);
  }

  onExit(notify: boolean, text?: string): void {
    this.exit.onExit(notify, text);
  }

  receiveMessage(message: RoomMessage): void {
    if (message.code !== 'switchRemoteVideo') return this.timing.receiveMessage(message);
    const { teaClientId, stuClientId } = message;
    if (teaClientId) this.call.switchRemoteVideo(String(teaClientId), stuClientId ? String(stuClientId) : null);
  }

  /** A question's picture waits for a tap on the eye; a call's goes onto the board. */
  private layOutPicture(): void {
    const [question, call] = [this.subject.question.value(), this.subject.call.value()];
    // A slow record must not take away what the other side has shared meanwhile.
    if (question?.imgUrl && !this.viewer.imageUrl())
      this.viewer.showPicture(question.imgUrl, this.viewer.showLockCtrl());
    if (call?.imgUrl) this.sketchpad.onEvent({ code: 'pic', src: call.imgUrl });
  }
}
