import { Injector, runInInjectionContext } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { NEVER, Subject, of, type Observable } from 'rxjs';
import { onTestFinished, vi } from 'vitest';
import { Room } from '@/pages/common/room/room';
import { RoomCall } from '@/pages/common/room/room-call';
import type { RoomQuery } from '@/pages/common/room/room-query';
import type { RoomMessage } from '@/records/board/room-message';
import { EventPool, type AppEvents } from '@/services/core/event-pool';
import { GlobalData } from '@/services/core/global-data';
import { HttpService } from '@/services/core/http.service';
import { PageLinks } from '@/services/core/page-link';
import { CallService } from '@/services/api/call.service';
import { GoodsService } from '@/services/api/goods.service';
import { QuestionsService } from '@/services/api/questions.service';
import { OssService } from '@/services/media/oss.service';
import { NativeService } from '@/services/native/native.service';
import { NetService } from '@/services/net/net.service';
import { LiveRooms } from '@/services/push/live-rooms';
import { Sketchpad } from '@/services/sketchpad/sketchpad';
import { Utils } from '@/services/utils/utils';
import { BoardTools } from '@/shared/board/board-tools';
import { DocumentViewer } from '@/shared/board/document-viewer';

/** How long a request or a room message is on its way. */
export const LINE_MS = 10;

/** Lets time pass, and with it all that is on its way. */
export const pass = (ms: number) => vi.advanceTimersByTimeAsync(ms);

/** Members of one room, each with a device of their own, on a clock that the test moves. */
export function setUpRoom(records: Record<string, object> = {}) {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  /** By the end of their path; what is not listed is agreed to. */
  const answers: Record<string, object | undefined> = { ...records };
  const rooms = new Set<Room>();

  function enter(userId: string, query: RoomQuery, shell: object = {}) {
    /** What the user would notice. */
    const seen: string[] = [];
    const posted: [operation: string, body: unknown][] = [];
    const sent: RoomMessage[] = [];
    const confirmations: { answer: (isYes: boolean) => void; withdrawal: AbortSignal }[] = [];
    const events = Object.assign(new EventPool<AppEvents>(), { getUserProfile: () => ({ userId }) });
    const hangUp = new Subject<void>();
    /** The member's line has opened: at first, and after every loss. */
    const openings = new Subject<void>();
    const isOpen = vi.fn(() => true);

    const request = (path: string, body?: unknown): Observable<object> => {
      const [answer, operation] = [new Subject<object>(), path.replace(/^\/\w+\//, '')];
      if (body) posted.push([operation, body]);
      setTimeout(() => answer.next(answers[operation] ?? { code: 200 }), LINE_MS);
      return answer;
    };
    const native = {
      isMobile: () => of(false),
      requestPermissions: () => of({ code: 200 }),
      ...Object.fromEntries(['call', 'hangup', 'switchRemoteVideo'].map((name) => [name, vi.fn(() => NEVER)])),
      isMicOffIn: () => false,
      ...shell,
    } as Record<string, unknown>;
    const sketchpad = {
      addListener: vi.fn(),
      setDisablePath: vi.fn(),
      sendMessage: (to: string | undefined, message: RoomMessage) => {
        if (to !== userId) sent.push(message);
        const receivers = [...rooms].filter((room) => !to || room.userId === to);
        setTimeout(() => receivers.forEach((room) => room.receiveMessage(message)), LINE_MS);
      },
    };
    const utils = {
      showToast: (text: string) => seen.push(`toast ${text}`),
      showAlert: (header: string, text: string) => seen.push(`${header} ${text}`),
      confirm: (...words: [string, string, string, string, AbortSignal]) =>
        new Promise((answer) => confirmations.push({ answer, withdrawal: words[4] })),
    };
    const injector = Injector.create({
      parent: TestBed.inject(Injector),
      providers: [
        { provide: CallService },
        { provide: GoodsService },
        { provide: QuestionsService },
        { provide: GlobalData, useValue: events },
        { provide: HttpService, useValue: { get: (path: string) => request(path), post: request } },
        { provide: OssService, useValue: { getRtcToken: () => request('/system/getRtcToken') } },
        { provide: PageLinks, useValue: { backUnderOverlays: (url = 'back') => seen.push(`go ${url}`) } },
        { provide: LiveRooms, useValue: { hangUpIn: () => hangUp, hangUp: vi.fn() } },
        { provide: NativeService, useValue: native },
        { provide: NetService, useValue: { openings, isOpen } },
        { provide: Sketchpad, useValue: sketchpad },
        { provide: Utils, useValue: utils },
        { provide: BoardTools, useValue: { cleanCanvas: () => seen.push('board cleared') } },
        { provide: DocumentViewer, useValue: {} },
      ],
    });
    const create = <Part>(make: () => Part) => runInInjectionContext(injector, make);
    const room = create(() => new Room(query));
    const call = create(() => new RoomCall(room));
    rooms.add(room);
    call.start();
    setTimeout(() => openings.next(), 2 * LINE_MS);
    const line = { openings, isOpen };
    return { room, call, create, seen, posted, sent, confirmations, events, hangUp, ...line, native, sketchpad };
  }

  return { answers, enter };
}
