import { EnvironmentInjector, createComponent, createEnvironmentInjector } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { ActiveSelection } from 'fabric';
import { onTestFinished, vi } from 'vitest';
import { jsonObject } from '@/basics/values';
import { BoardComponent } from '@/components/board/board.component';
import type { NetEvents, RoomCommand } from '@/records/net';
import type { ScreenSize } from '@/records/board/screen-mapping';
import type { SketchpadCmd, UserType } from '@/records/board/sketchpad';
import { strokeThrough, type Point } from '@/records/board/stroke';
import { EventPool } from '@/services/core/event-pool';
import { NetService } from '@/services/net/net.service';
import { Sketchpad } from '@/services/sketchpad/sketchpad';
import { Stroke } from '@/services/sketchpad/stroke';
import { ROOM_BOARD, type BoardOptions } from '@/shared/board/board-options';
import { BoardOutlet } from '@/shared/board/board-outlet';
import { BoardTools } from '@/shared/board/board-tools';
import { DocumentViewer } from '@/shared/board/document-viewer';
import { provideBoard } from '@/shared/board/provide-board';

const JOIN_MS = 500;

/** Members of one room with their real boards and documents, each over a line that can fall silent. */
export function setUpBoards() {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  onTestFinished(() => void vi.unstubAllGlobals());
  doWithoutPaint();
  const members = new Map<string, { hear: (command: SketchpadCmd) => void; isSilent: boolean }>();
  const onTheirWay: (() => void)[] = [];

  /** As the server does: in one order for all, and under the sender's true id. */
  function deliver(userId: string, command: RoomCommand): void {
    const text = JSON.stringify('userId' in command && command.code !== '102' ? { ...command, userId } : command);
    onTheirWay.push(() => {
      for (const [id, member] of members)
        if ((command.touid || id) === id && !member.isSilent) member.hear(JSON.parse(text));
    });
  }

  function settle(): void {
    for (let next; (next = onTheirWay.shift());) next();
  }

  /** Also for who comes back after a reload: the former visit is simply gone. */
  function enter(userId: string, userType: UserType, { sw, sh }: ScreenSize) {
    /** Each acts on a device of its own. */
    const onDevice = <Value>(act: () => Value) => (vi.stubGlobal('screen', { width: sw, height: sh }), act());
    const send = (command: RoomCommand) => member.isSilent || deliver(userId, command);
    const net = Object.assign(new EventPool<NetEvents>(), {
      EVNET_SKETCHPAD: 'EVNET_SKETCHPAD' as const,
      login: () => undefined,
      joinRoom: send,
      sendSketchpadSync: send,
    });
    const member = {
      isSilent: false,
      hear: (command: SketchpadCmd) => onDevice(() => void net.invokingEvent('EVNET_SKETCHPAD', command)),
    };
    members.set(userId, member);
    const own = [{ provide: NetService, useValue: net }, Sketchpad, provideBoard(ROOM_BOARD)];
    const injector = createEnvironmentInjector(own, TestBed.inject(EnvironmentInjector));
    const [sketchpad, viewer, tools] = onDevice(() =>
      [Sketchpad, DocumentViewer, BoardTools].map((part) => injector.get<unknown>(part)),
    ) as [Sketchpad, DocumentViewer, BoardTools];
    onDevice(() => {
      sketchpad.init(document.createElement('canvas'), { roomId: 'A1', userId, userType, document: viewer });
      injector.get(BoardOutlet).mode = 'online';
      viewer.reset();
      sketchpad.addListener('receiveMessage', ({ msg }) => void viewer.receiveMessage(jsonObject(msg, {})));
      sketchpad.addListener('syncScreenSize', (peer) => viewer.calcPdfMargin(peer));
      sketchpad.addListener('handOver', (newcomer) => viewer.handOver(newcomer));
      vi.advanceTimersByTime(JOIN_MS);
    });
    settle();

    const canvas = () => sketchpad.GLOBAL_CANVAS!;
    /** Does something, and lets all that comes of it arrive. */
    const act = (action: () => unknown) => (onDevice(action), settle());
    return {
      sketchpad,
      viewer,
      act,
      /** Answers the stroke's id. */
      draw(...points: Point[]): string {
        act(() => canvas().fire('path:created', { path: new Stroke(strokeThrough(points, '#FF0000', 2)) }));
        return canvas().getObjects().at(-1)!.id;
      },
      erase(id: string): void {
        act(() => {
          canvas().setActiveObject(canvas().find(id)!);
          sketchpad.onEvent({ code: 'eraser' });
        });
      },
      /** Also makes it wider. */
      move(id: string, left: number): void {
        act(() => canvas().fire('object:modified', { target: canvas().find(id)!.set({ left, scaleX: 2 }) }));
      },
      /** Also turns them. */
      moveTogether(ids: string[], left: number): void {
        act(() => {
          const members = ids.map((id) => canvas().find(id)!);
          const target = new ActiveSelection(members, { canvas: canvas() });
          canvas().setActiveObject(target);
          canvas().fire('object:modified', { target: target.set({ left, angle: 20 }) });
        });
      },
      tap: (code: string) => act(() => tools.menuClick(code)),
      /** From now on nothing comes or goes. */
      fallSilent: () => void (member.isSilent = true),
      comeBack(): void {
        member.isSilent = false;
        act(() => net.invokingEvent('rejoined', undefined));
      },
      /** What the user sees. */
      seen() {
        const document = { url: viewer.imageUrl(), angle: viewer.imageAngle(), zoom: viewer.viewerZoom() };
        return {
          ids: canvas()
            .getObjects()
            .map(({ id }) => id),
          ...document,
          isShown: viewer.showLockCtrl(),
        };
      },
    };
  }

  return { enter };
}

/** The board of a page without a room, on a device with this screen. */
export function openBoard(options: BoardOptions, { sw, sh }: ScreenSize) {
  onTestFinished(() => void vi.unstubAllGlobals());
  vi.stubGlobal('screen', { width: sw, height: sh });
  vi.stubGlobal(
    'ResizeObserver',
    class {
      observe = () => undefined;
      disconnect = () => undefined;
    },
  );
  doWithoutPaint();
  const injector = createEnvironmentInjector([provideBoard(options)], TestBed.inject(EnvironmentInjector));
  const { instance: board } = createComponent(BoardComponent, { environmentInjector: injector });
  board.start();
  return {
    board,
    viewer: injector.get(DocumentViewer),
    tools: injector.get(BoardTools),
    canvas: () => injector.get(Sketchpad).GLOBAL_CANVAS!,
  };
}

/** There is nothing to paint on, and no test depends on it. */
function doWithoutPaint(): void {
  vi.spyOn(HTMLCanvasElement.prototype, 'getContext').mockImplementation(paintless);
}

function paintless(this: HTMLCanvasElement) {
  const answers: Record<PropertyKey, unknown> = { canvas: this, measureText: () => ({ width: 10 }) };
  return new Proxy(answers, { get: (known, name) => known[name] ?? (() => undefined), set: () => true }) as never;
}
