import { ActiveSelection, type IText, type Transform } from 'fabric';
import { expect, it } from 'vitest';
import { setUpBoards } from '../../../testing/board-test-bed';

/** For both, so that what agrees lies on the same spot. */
const SCREEN = { sw: 1180, sh: 820 };
const at = (x: number) => [
  { x, y: 300 },
  { x: x + 60, y: 340 },
];

type Member = ReturnType<ReturnType<typeof setUpBoards>['enter']>;

/** Two strokes and the text "EF" on a picture. The teacher has opened the text. */
function writing() {
  const { enter } = setUpBoards();
  const enterPupil = () => enter('pupil', 'STU', SCREEN);
  const [teacher, pupil] = [enter('teacher', 'TEA', SCREEN), enterPupil()];
  teacher.act(() => teacher.viewer.sendSyncImage('https://example.com/first'));
  const strokes = [teacher.draw(...at(100)), teacher.draw(...at(300))];
  teacher.act(() => teacher.sketchpad.sendTxt({ left: 400, top: 500, fontSize: 20, text: 'EF' }));
  const id = teacher.seen().ids.at(-1)!;

  function pen({ act, sketchpad }: Member) {
    const canvas = sketchpad.GLOBAL_CANVAS!;
    const text = () => canvas.find(id) as IText | undefined;
    return {
      open: () => act(() => (canvas.setActiveObject(text()!), text()!.enterEditing())),
      /** Does nothing once the text is closed, as a key. */
      write: (change: (said: string) => string) =>
        act(() => {
          const field = text()?.hiddenTextarea;
          if (field) field.value = change(field.value);
          field?.dispatchEvent(new Event('input'));
        }),
      close: () => act(() => canvas.deselect()),
    };
  }

  const [his, hers] = [pen(teacher), pen(pupil)];
  his.open();
  return { teacher, pupil, enterPupil, strokes, id, his, hers };
}

/** What is on a board, and where, once nothing is selected. */
function board({ act, sketchpad }: Member) {
  const canvas = sketchpad.GLOBAL_CANVAS!;
  act(() => canvas.deselect());
  return canvas.getObjects().map((object) => {
    const { id, left, top, angle, scaleX, text } = object as IText;
    return { id, text, place: [left, top, angle, scaleX].map((value) => Math.round(value!)) };
  });
}

it.each<[string, (room: ReturnType<typeof writing>) => Member | void]>([
  ['comes back over a line that was dead', ({ pupil }) => (pupil.fallSilent(), pupil.comeBack())],
  ['reloads', ({ enterPupil }) => enterPupil()],
  ['moves a stroke', ({ pupil, strokes }) => pupil.move(strokes[0], 400)],
  ['moves two strokes together', ({ pupil, strokes }) => pupil.moveTogether(strokes, 200)],
  ['moves this text', ({ pupil, id }) => pupil.move(id, 300)],
  ['moves this text and a stroke together', ({ pupil, id, strokes }) => pupil.moveTogether([strokes[0], id], 300)],
  [
    'moves this text over a line that is dead',
    ({ pupil, id }) => (pupil.fallSilent(), pupil.move(id, 300), pupil.comeBack()),
  ],
  ['writes on this text as well', ({ hers }) => (hers.open(), hers.write(() => 'GH'), hers.close())],
])('who is writing on a text goes on while the other %s, and both boards agree', (_, act) => {
  const room = writing();
  room.his.write((said) => `${said} = `);
  const pupil = act(room) ?? room.pupil;
  room.his.write((said) => `${said}4`);
  const teachers = board(room.teacher);
  expect(teachers[2].text).toBe('EF = 4');
  expect(board(pupil)).toEqual(teachers);
});

it('who has opened a text and written nothing yet goes on from what the other makes of it', () => {
  const { teacher, pupil, his, hers } = writing();
  hers.open();
  hers.write(() => 'GH');
  hers.close();
  his.write((said) => `${said} = 4`);
  expect(board(teacher)[2].text).toBe('GH = 4');
  expect(board(pupil)).toEqual(board(teacher));
});

it.each([false, true])('words that are taken back reach nobody who came meanwhile (moved before: %s)', (isMoved) => {
  const { teacher, pupil, enterPupil, id, his } = writing();
  his.write(() => 'EF = 5');
  if (isMoved) pupil.move(id, 300);
  const returned = enterPupil();
  his.write(() => 'EF');
  expect(board(returned)).toEqual(board(teacher));
  expect(board(returned)[2].text).toBe('EF');
});

it('what was written until the other hid the picture is there for both when it shows again', () => {
  const { teacher, pupil, his } = writing();
  his.write((said) => `${said} = 4`);
  pupil.act(() => pupil.viewer.showOrHideViewer());
  expect(board(teacher)).toEqual([]);
  teacher.act(() => teacher.viewer.showOrHideViewer());
  expect(board(teacher)[2].text).toBe('EF = 4');
  expect(board(pupil)).toEqual(board(teacher));
});

it('a text that the other erases under the pen comes back alike on both boards', () => {
  const { teacher, pupil, id, his } = writing();
  his.write((said) => `${said} = 4`);
  pupil.erase(id);
  expect([board(teacher).length, board(pupil).length]).toEqual([2, 2]);
  pupil.tap('redo');
  expect(board(teacher)).toEqual(board(pupil));
  expect(board(teacher)[2].text).toBe('EF');
});

it('a stroke stays selected while the other moves another one, and is the one that is erased', () => {
  const { teacher, pupil, strokes } = writing();
  const canvas = teacher.sketchpad.GLOBAL_CANVAS!;
  teacher.act(() => canvas.setActiveObject(canvas.find(strokes[0])!));
  pupil.move(strokes[1], 400);
  teacher.tap('eraser');
  expect(pupil.seen().ids).toEqual(teacher.seen().ids);
  expect(teacher.seen().ids).not.toContain(strokes[0]);
  expect(teacher.seen().ids).toContain(strokes[1]);
});

it('two strokes that are being dragged lie alike on both boards when the other moves one of them meanwhile', () => {
  const { teacher, pupil, strokes } = writing();
  const canvas = teacher.sketchpad.GLOBAL_CANVAS!;
  teacher.act(() => {
    canvas.deselect();
    const target = new ActiveSelection(
      strokes.map((id) => canvas.find(id)!),
      { canvas },
    );
    canvas.setActiveObject(target.set({ left: target.left + 50 }));
    canvas._currentTransform = { target, action: 'drag', actionPerformed: true } as unknown as Transform;
  });
  pupil.move(strokes[0], 600);
  expect(board(teacher)).toEqual(board(pupil));
});
