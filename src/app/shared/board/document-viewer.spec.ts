import { TestBed } from '@angular/core/testing';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import type { ViewerMessage } from '@/records/board/room-message';
import { NetService } from '@/services/net/net.service';
import { RECORDING_BOARD, REPLAY_BOARD, ROOM_BOARD, type BoardOptions } from './board-options';
import { DocumentViewer } from './document-viewer';
import { provideBoard } from './provide-board';

const [FIRST, SECOND] = ['https://example.com/first', 'https://example.com/second'];
const TABLET = { sw: 1180, sh: 820 };
const picture = (url: string, more = {}): ViewerMessage => ({ code: 'syncImage', url, showLockCtrl: true, ...more });

describe('DocumentViewer', () => {
  beforeEach(() => vi.stubGlobal('screen', { width: 390, height: 844 }));
  afterEach(() => vi.unstubAllGlobals());

  function open(options: BoardOptions) {
    TestBed.configureTestingModule({ providers: [provideBoard(options), { provide: NetService, useValue: {} }] });
    const viewer = TestBed.inject(DocumentViewer);
    viewer.reset();
    const receive = (...messages: ViewerMessage[]) => messages.forEach((message) => viewer.receiveMessage(message));
    return { viewer, receive };
  }

  it.each([
    ['a room', ROOM_BOARD, { left: 70, angle: 90, scrollTop: 189.02 }],
    ['a recording', RECORDING_BOARD, { left: 0, angle: 0, scrollTop: 286.1 }],
    ['a replay', REPLAY_BOARD, { left: 0, angle: 0, scrollTop: 286.1 }],
  ])('follows a tablet in the way of %s', (_, options, expected) => {
    const { viewer, receive } = open(options);
    receive(picture(FIRST, { ...TABLET, angle: 90 }));
    receive({ code: 'syncViewerScroll', viewer: 'pdf', ...TABLET, scrollTop: 400, scrollLeft: 0 });
    const state = { left: viewer.margins().left, angle: viewer.imageAngle(), scrollTop: viewer.scrollWish()?.top };
    expect(state).toEqual(expected);
  });

  it('waits only for the last picture, and tries a failed one again', () => {
    const { viewer, receive } = open(REPLAY_BOARD);
    receive(picture(FIRST), picture(SECOND));
    viewer.noteLoaded({ url: FIRST, pageCount: 1 });
    expect(viewer.isLoading()).toBe(true);
    viewer.noteLoaded({ url: SECOND, pageCount: 0 });
    expect([viewer.isLoading(), viewer.hasFailed()]).toEqual([false, true]);
    receive(picture(SECOND));
    expect([viewer.isLoading(), viewer.hasFailed()]).toEqual([true, false]);
  });

  it('shows a hidden picture that is sent again, and one that a seek returns to, without loading', () => {
    const { viewer, receive } = open(REPLAY_BOARD);
    receive(picture(FIRST));
    viewer.noteLoaded({ url: FIRST, pageCount: 1 });
    receive({ code: 'syncHideViewer', showFlag: false }, picture(FIRST));
    expect([viewer.showLockCtrl(), viewer.isLoading()]).toEqual([true, false]);
    viewer.reset();
    receive(picture(SECOND), picture(FIRST));
    expect([viewer.showLockCtrl(), viewer.isLoading()]).toEqual([true, false]);
  });

  it('keeps the page within the document, also after steps taken while it loaded or had failed', () => {
    const { viewer, receive } = open(REPLAY_BOARD);
    const step = (page: 1 | -1) => (receive({ code: 'syncViewerPage', page }), viewer.pdfCurrentPage());
    expect(step(1)).toBe(1);
    receive({ code: 'syncPdfUrl', url: FIRST });
    expect([step(-1), step(1)]).toEqual([1, 2]);
    viewer.noteLoaded({ url: FIRST, pageCount: 0 });
    expect(step(1)).toBe(3);
    viewer.noteLoaded({ url: FIRST, pageCount: 2 });
    expect([viewer.pdfCurrentPage(), step(1), step(-1)]).toEqual([2, 2, 1]);
  });

  it.each([
    [-0.2, 0.1],
    [1.3, 1.3],
    [1e9, 5],
    [NaN, 1],
  ])('takes the zoom %d as %d', (zoom, shown) => {
    const { viewer, receive } = open(REPLAY_BOARD);
    receive({ code: 'syncViewerZoom', zoom });
    expect(viewer.viewerZoom()).toBe(shown);
  });

  it.each<ViewerMessage>([
    picture('javascript:alert(1)'),
    picture('data:image/png;base64,AAAA'),
    picture(FIRST, { angle: 45 }),
    { code: 'syncPdfUrl', url: FIRST },
  ])('shows nothing in a room for %j', (message) => {
    const { viewer, receive } = open(ROOM_BOARD);
    receive(message);
    expect(viewer.currentViewer()).toBeNull();
  });
});
