import { ActiveSelection, type IText } from 'fabric';
import { expect, it } from 'vitest';
import { setUpBoards } from '../../../testing/board-test-bed';

const [TABLET, PHONE] = [
  { sw: 1180, sh: 820 },
  { sw: 844, sh: 390 },
];
const at = (x: number, y = 300) => [
  { x, y },
  { x: x + 60, y: y + 40 },
];

type Member = ReturnType<ReturnType<typeof setUpBoards>['enter']>;

/** The teacher has opened the text "EF" on the board. */
function writing() {
  const { enter } = setUpBoards();
  const enterPupil = () => enter('pupil', 'STU', PHONE);
  const [teacher, pupil] = [enter('teacher', 'TEA', TABLET), enterPupil()];
  const drawn = [teacher.draw(...at(100)), teacher.draw(...at(300))];
  teacher.act(() => teacher.sketchpad.sendTxt({ left: 400, top: 500, fontSize: 20, text: 'EF' }));
  const id = teacher.seen().ids.at(-1)!;
  const find = ({ sketchpad }: Member) => sketchpad.GLOBAL_CANVAS!.find(id) as IText;
  teacher.act(() => {
    teacher.sketchpad.GLOBAL_CANVAS!.setActiveObject(find(teacher));
    find(teacher).enterEditing();
  });
  return {
    teacher,
    pupil,
    enterPupil,
    enterWatcher: () => enter('watcher', 'STU', TABLET),
    drawn,
    id,
    textOf: (member: Member) => find(member).text,
    /** Does nothing once the text is closed, as a key. */
    type: (letters: string) =>
      teacher.act(() => {
        const { hiddenTextarea } = find(teacher);
        if (!hiddenTextarea) return;
        hiddenTextarea.value += letters;
        hiddenTextarea.dispatchEvent(new Event('input'));
      }),
    finish: () => teacher.act(() => teacher.sketchpad.GLOBAL_CANVAS!.deselect()),
  };
}

it.each<[string, (room: ReturnType<typeof writing>) => unknown]>([
  ['comes back over a line that was dead', ({ pupil }) => (pupil.fallSilent(), pupil.comeBack())],
  ['reloads', ({ enterPupil }) => enterPupil()],
  ['moves a stroke', ({ pupil, drawn }) => pupil.move(drawn[0], 400)],
  [
    'moves two strokes together',
    ({ pupil, drawn }) =>
      pupil.act(() => {
        const canvas = pupil.sketchpad.GLOBAL_CANVAS!;
        const target = new ActiveSelection(
          drawn.map((id) => canvas.find(id)!),
          { canvas },
        );
        canvas.setActiveObject(target);
        canvas.fire('object:modified', { target: target.set({ left: 200 }) });
      }),
  ],
])('who is writing on a text goes on while the other %s', (_, act) => {
  const room = writing();
  room.type(' = ');
  act(room);
  room.type('4');
  room.finish();
  expect(room.textOf(room.teacher)).toBe('EF = 4');
});

it('what was written on a text stays on both boards when the other moves it meanwhile', () => {
  const { teacher, pupil, id, type, finish, textOf } = writing();
  type(' = 4');
  pupil.move(id, 300);
  finish();
  expect([textOf(teacher), textOf(pupil)]).toEqual(['EF = 4', 'EF = 4']);
});

it('a text that was changed before and is left as it was reads alike for who came meanwhile', () => {
  const { teacher, id, type, finish, textOf, enterPupil } = writing();
  type(' = 4');
  finish();
  const open = () =>
    teacher.act(() => {
      const text = teacher.sketchpad.GLOBAL_CANVAS!.find(id) as IText;
      teacher.sketchpad.GLOBAL_CANVAS!.setActiveObject(text);
      text.enterEditing();
    });
  open();
  type('5');
  const pupil = enterPupil();
  teacher.act(() => {
    const { hiddenTextarea } = teacher.sketchpad.GLOBAL_CANVAS!.find(id) as IText;
    hiddenTextarea!.value = 'EF = 4';
    hiddenTextarea!.dispatchEvent(new Event('input'));
  });
  finish();
  expect([textOf(teacher), textOf(pupil)]).toEqual(['EF = 4', 'EF = 4']);
  open();
  type('5');
  const again = enterPupil();
  finish();
  expect([textOf(teacher), textOf(again)]).toEqual(['EF = 45', 'EF = 45']);
});

it('strokes that the other moves together lie alike for who writes and who looks on', () => {
  const { teacher, pupil, drawn, enterWatcher, type, finish } = writing();
  const watcher = enterWatcher();
  type(' = ');
  pupil.act(() => {
    const canvas = pupil.sketchpad.GLOBAL_CANVAS!;
    const target = new ActiveSelection(
      drawn.map((id) => canvas.find(id)!),
      { canvas },
    );
    canvas.setActiveObject(target);
    canvas.fire('object:modified', { target: target.set({ left: 200, angle: 20, scaleX: 1.5 }) });
  });
  type('4');
  finish();
  watcher.act(() => watcher.sketchpad.GLOBAL_CANVAS!.deselect());
  const places = ({ sketchpad }: Member) =>
    drawn.map((id) => {
      const { left, top, scaleX, angle } = sketchpad.GLOBAL_CANVAS!.find(id)!;
      return [left, top, scaleX, angle].map((value) => Math.round(value * 100) / 100);
    });
  expect(places(teacher)).toEqual(places(watcher));
});
