import { ActiveSelection } from 'fabric';
import { beforeEach, expect, it } from 'vitest';
import { setUpApp } from '../../../testing/app-test-bed';
import { openBoard } from '../../../testing/board-test-bed';
import { stamped, type MarkingCmd } from '@/records/board/recording';
import { strokeThrough } from '@/records/board/stroke';
import { Stroke } from '@/services/sketchpad/stroke';
import { RECORDING_BOARD, REPLAY_BOARD } from '@/shared/board/board-options';

const [TABLET, PHONE] = [
  { sw: 1180, sh: 820 },
  { sw: 844, sh: 390 },
];
const PDF = 'https://example.com/pages.pdf';

type Board = ReturnType<typeof openBoard>;

beforeEach(() => void setUpApp());

function underline({ canvas }: Board, x: number, y: number): void {
  const points = [
    { x, y },
    { x: x + 100, y: y + 10 },
  ];
  canvas().fire('path:created', { path: new Stroke(strokeThrough(points, '#FF0000', 2)) });
}

/** Where on the page each line lies, and how long it is there. */
function spotsOn({ canvas, viewer }: Board): number[][] {
  const { left, top, width } = viewer.page();
  canvas().deselect();
  const lines = canvas().getObjects();
  return lines.map((line) => [line.left - left, line.top - top, line.width * line.scaleX].map((part) => part / width));
}

it.each<[string, (recording: Board) => void]>([
  ['the page has grown', ({ viewer }) => viewer.zoomMax()],
  ['it has shrunk beyond its first size', ({ viewer }) => [1, 2, 3].forEach(() => viewer.zoomMin())],
  [
    'it has grown while the lines were undone',
    ({ viewer, tools }) => {
      ['undo', 'undo'].forEach((code) => tools.menuClick(code));
      viewer.zoomMax();
      ['redo', 'redo'].forEach((code) => tools.menuClick(code));
    },
  ],
  [
    'another page has grown, and both have been looked at again',
    ({ viewer }) => {
      viewer.sendJumpPage(1);
      viewer.sendJumpPage(-1);
      viewer.zoomMax();
      viewer.sendJumpPage(1);
      viewer.zoomMax();
      viewer.sendJumpPage(-1);
    },
  ],
  [
    'the page was hidden and has grown since',
    ({ viewer }) => {
      viewer.showOrHideViewer();
      viewer.showOrHideViewer();
      viewer.zoomMax();
    },
  ],
  [
    'it has grown while they were selected',
    ({ canvas, viewer }) => {
      canvas().setActiveObject(new ActiveSelection(canvas().getObjects(), { canvas: canvas() }));
      viewer.zoomMax();
      expect(canvas().getActiveObjects()).toHaveLength(2);
    },
  ],
])('lines in a recording stay with their words when %s, in the replay too', (_, act) => {
  const recording = openBoard(RECORDING_BOARD, TABLET);
  const timeline: MarkingCmd[] = [];
  recording.board.sent.subscribe((command) => timeline.push(stamped(command, 1)));
  recording.viewer.sendPdfUrl(PDF);
  underline(recording, 300, 200);
  underline(recording, 600, 900);
  const spots = spotsOn(recording).map((spot) => spot.map((part) => expect.closeTo(part, 4) as number));
  act(recording);
  expect(spotsOn(recording)).toEqual(spots);

  const replay = openBoard(REPLAY_BOARD, PHONE);
  // The second time is a seek.
  for (let round = 0; round < 2; round++) {
    replay.board.reset();
    timeline.forEach((command) => replay.board.apply(command));
    expect(spotsOn(replay)).toEqual(spots);
  }
});

it('a line lies exactly where it was drawn once the page has its first size again', () => {
  const recording = openBoard(RECORDING_BOARD, TABLET);
  const { canvas, viewer } = recording;
  viewer.sendSyncImage('https://example.com/photograph');
  underline(recording, 300, 200);
  const { left, top, scaleX } = canvas().getObjects()[0];
  for (let count = 0; count < 20; count++) viewer.zoomMax();
  for (let count = 0; count < 20; count++) viewer.zoomMin();
  expect(canvas().getObjects()[0]).toMatchObject({
    left: expect.closeTo(left, 6),
    top: expect.closeTo(top, 6),
    scaleX: expect.closeTo(scaleX, 6),
  });
});
