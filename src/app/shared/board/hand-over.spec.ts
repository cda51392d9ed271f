import { describe, expect, it } from 'vitest';
import type { ViewerMessage } from '@/records/board/room-message';
import { setUpBoards } from '../../../testing/board-test-bed';

const [TABLET, PHONE] = [
  { sw: 1180, sh: 820 },
  { sw: 844, sh: 390 },
];
const [FIRST, SECOND] = ['https://example.com/first', 'https://example.com/second'];
const at = (x: number, y = 300) => [
  { x, y },
  { x: x + 60, y: y + 40 },
];

const SHOW: ViewerMessage = { code: 'syncHideViewer', showFlag: true };

type Member = ReturnType<ReturnType<typeof setUpBoards>['enter']>;

function lesson() {
  const { enter } = setUpBoards();
  const enterTeacher = () => enter('teacher', 'TEA', TABLET);
  const enterPupil = () => enter('pupil', 'STU', PHONE);
  return { enterTeacher, enterPupil, teacher: enterTeacher(), pupil: enterPupil() };
}

/** Both sides take each part once. */
const SIDES: [string, (room: ReturnType<typeof lesson>) => [one: Member, other: Member]][] = [
  ['the teacher', ({ teacher, pupil }) => [teacher, pupil]],
  ['the pupil', ({ teacher, pupil }) => [pupil, teacher]],
];

describe.each(SIDES)('when %s', (_, sides) => {
  it('comes back over a line that was dead, both boards hold what either drew, and nothing that was erased', () => {
    const [one, other] = sides(lesson());
    const [kept, erasedHere, erasedThere, undone] = [100, 200, 300, 400].map((x) => one.draw(...at(x)));
    one.fallSilent();
    const drawnHere = one.draw(...at(500));
    one.erase(erasedHere);
    const drawnThere = other.draw(...at(600));
    other.erase(erasedThere);
    other.tap('undo');
    other.tap('undo');
    one.comeBack();
    expect(new Set(one.seen().ids)).toEqual(new Set([kept, drawnHere]));
    expect(other.seen()).toEqual(one.seen());
    expect([undone, drawnThere].some((id) => one.seen().ids.includes(id))).toBe(false);

    one.tap('undo');
    expect(other.seen().ids).toEqual([kept]);
    other.tap('redo');
    expect(one.seen()).toEqual(other.seen());
    expect(one.seen().ids).toHaveLength(2);
  });

  it('clears the board over a dead line, what was drawn meanwhile on the other stays', () => {
    const [one, other] = sides(lesson());
    one.draw(...at(100));
    one.fallSilent();
    one.tap('clean');
    const drawn = other.draw(...at(200));
    one.comeBack();
    expect([one.seen().ids, other.seen().ids]).toEqual([[drawn], [drawn]]);
  });
});

describe.each([
  ['pupil', 'enterPupil', 'teacher'],
  ['teacher', 'enterTeacher', 'pupil'],
] as const)('when the %s reloads', (_, enterAgain, stayed) => {
  it.each([true, false])('board and document are as on the other side, also while it is hidden (%s)', (isHidden) => {
    const room = lesson();
    const other = room[stayed];
    other.act(() => other.viewer.sendSyncImage(FIRST, 90));
    other.act(() => other.viewer.zoomMax());
    const onDocument = other.draw(...at(100));
    other.erase(other.draw(...at(200)));
    if (isHidden) other.act(() => other.viewer.showOrHideViewer());
    const last = other.draw(...at(300));
    const returned = room[enterAgain]();
    expect(other.seen().ids).toEqual(isHidden ? [last] : [onDocument, last]);
    expect(returned.seen()).toEqual(other.seen());

    // The question's own picture, whose record comes late.
    returned.act(() => returned.viewer.showPicture(SECOND, returned.viewer.showLockCtrl()));
    if (isHidden) returned.act(() => returned.viewer.showOrHideViewer());
    expect(returned.seen()).toEqual({ ids: [onDocument, last], url: FIRST, angle: 90, zoom: 1.1, isShown: true });
    expect(other.seen()).toEqual(returned.seen());
  });
});

it('a stroke that was moved and erased comes back to its own spot on both boards', () => {
  const { teacher, pupil } = lesson();
  const drawn = teacher.draw(...at(100));
  const find = ({ sketchpad }: Member) => sketchpad.GLOBAL_CANVAS!.find(drawn)!;
  teacher.move(drawn, 400);
  const places = () => [teacher, pupil].map((member) => [find(member).left, find(member).scaleX]);
  const before = places();
  teacher.erase(drawn);
  expect([find(teacher), find(pupil)]).toEqual([undefined, undefined]);
  pupil.tap('redo');
  expect(places()).toEqual(before);
});

it.each<[string, (room: ReturnType<typeof lesson>, id: string) => void]>([
  ['a stroke', () => undefined],
  [
    'a stroke beside a document that shows later',
    ({ teacher }) => teacher.act(() => teacher.viewer.sendSyncImage(FIRST)),
  ],
  ['a stroke that the teacher has moved', ({ teacher }, id) => teacher.move(id, 400)],
  ['a stroke that the pupil has moved', ({ pupil }, id) => pupil.move(id, 400)],
])('%s keeps its place, however often the members reload in turn', (_, change) => {
  const room = lesson();
  const drawn = room.teacher.draw(...at(100));
  change(room, drawn);
  const placeOn = ({ sketchpad }: Member) => {
    const { left, top, scaleX } = sketchpad.GLOBAL_CANVAS!.find(drawn)!;
    return [left, top, scaleX].map((value) => expect.closeTo(value, 1) as number);
  };
  const places = [placeOn(room.teacher), placeOn(room.pupil)];
  for (let count = 0; count < 3; count++) {
    const [pupil, teacher] = [room.enterPupil(), room.enterTeacher()];
    expect([teacher, pupil].map(({ sketchpad }) => sketchpad.GLOBAL_CANVAS!.find(drawn))).toMatchObject(
      places.map(([left, top, scaleX]) => ({ left, top, scaleX })),
    );
  }
});

describe('the eye', () => {
  it('touches no drawing where the document shows already, and brings it to who lacks it', () => {
    const { teacher, pupil } = lesson();
    const drawn = [teacher.draw(...at(100)), pupil.draw(...at(200))];
    pupil.fallSilent();
    teacher.act(() => teacher.viewer.sendSyncImage(FIRST));
    drawn.push(teacher.draw(...at(300)));
    pupil.comeBack();
    for (const { act, viewer } of [pupil, teacher]) act(() => viewer.receiveMessage(SHOW));
    expect(pupil.seen()).toMatchObject({ ids: drawn, url: FIRST, isShown: true });
    expect(teacher.seen()).toEqual(pupil.seen());
    pupil.tap('undo');
    expect(teacher.seen().ids).toEqual(drawn.slice(0, 2));
  });

  it('hides for both what is on the document, and shows it again with what was drawn meanwhile', () => {
    const { teacher, pupil } = lesson();
    teacher.act(() => teacher.viewer.sendSyncImage(FIRST));
    const onDocument = pupil.draw(...at(100));
    teacher.act(() => teacher.viewer.showOrHideViewer());
    const beside = pupil.draw(...at(200));
    expect([teacher.seen().ids, pupil.seen().ids]).toEqual([[beside], [beside]]);
    pupil.act(() => pupil.viewer.showOrHideViewer());
    expect(teacher.seen().ids).toEqual([onDocument, beside]);
    expect(pupil.seen()).toEqual(teacher.seen());
  });
});
