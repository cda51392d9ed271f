/*
 * Measures the shared drawing board between a teacher's page and a pupil's: how soon a stroke gets
 * across, how long a newcomer waits for a full board, and the frame rate of drawing over one. The
 * strokes come from scribble, drawn with the pointer or handed over by fill as ready commands.
 * Times from two pages are subtracted from each other, so both note them with Date.now().
 */
import type { Page } from '@playwright/test';
import { guid } from '@/records/board/sketchpad';
import { strokeThrough } from '@/records/board/stroke';
import { TABLET_SCREEN, drawStroke, joinBoard } from '../e2e/support/board';
import { test } from '../e2e/support/fixtures';
import { report, slowProcessor } from './measure';

const STROKES = 500;
const POINTS = 50;
/** How long a frame takes at 58 a second. */
const FRAME_AT_58_MS = 17.24;

/** A handwritten word, somewhere on the part of the sheet that both screens show. */
function scribble(index: number) {
  // The remainders scatter the words within bounds: index 7 starts at 120 + 917 % 800 = 237 and
  // 140 + 497 % 520 = 637. No word reaches beyond 1066 across or 679 down.
  const [left, top] = [120 + ((index * 131) % 800), 140 + ((index * 71) % 520)];
  return Array.from({ length: POINTS }, (_, at) => ({ x: left + at * 3, y: top + 20 * Math.sin(index + at / 2) }));
}

/** Answers how long the commands took, their painting included. */
function fill(page: Page, count: number): Promise<number> {
  const commands = Array.from({ length: count }, (_, index) => {
    return { code: '201', id: guid(), svg: strokeThrough(scribble(index), '#0000FF', 1.64), ...TABLET_SCREEN };
  });
  return page.evaluate((text) => {
    const commands: object[] = JSON.parse(text);
    // The clock starts after the parsing, which is no work of the board's.
    const start = performance.now();
    boardBench.board.reset();
    commands.forEach((command) => boardBench.board.apply(command));
    boardBench.sketchpad.GLOBAL_CANVAS!.renderAll();
    return performance.now() - start;
  }, JSON.stringify(commands));
}

/** The moment of the first frame that shows this many objects, on the clock that all pages share. */
function frameWith(page: Page, count: number): Promise<number> {
  return page.evaluate(async (count) => {
    // Waits for a frame before the first look, so the time comes from a frame even if the objects
    // are there already. More objects than asked for also end the wait.
    do await new Promise(requestAnimationFrame);
    while (boardBench.sketchpad.GLOBAL_CANVAS!.size() < count);
    return Date.now();
  }, count);
}

test('a stroke on its way to the other board', async ({ user }) => {
  const [teacher, pupil] = [await joinBoard(user, 'teacher'), await joinBoard(user, 'pupil')];
  const lifted = await teacher.evaluateHandle(() => {
    const lifted = { at: 0 };
    // Capturing on the window comes before the handlers further in, so their work on the lifted
    // pen counts in the time.
    addEventListener('pointerup', () => (lifted.at = Date.now()), true);
    return lifted;
  });
  const values = [];
  for (let count = 1; count <= 15; count++) {
    // Not awaited yet, so that the pupil's page is already looking when the stroke is drawn. It
    // relies on one object per stroke: the third pass waits for three.
    const shown = frameWith(pupil, count);
    await drawStroke(teacher, scribble(count).slice(0, 12));
    values.push((await shown) - (await lifted.jsonValue()).at);
  }
  report('From lifting the pen', [{ name: 'to the other’s frame with the stroke', values, unit: 'ms', aim: 25 }]);
});

test('a full board on its way to a newcomer', async ({ user }) => {
  const teacher = await joinBoard(user, 'teacher');
  const rebuilding = [];
  for (let run = 0; run < 5; run++) rebuilding.push(await fill(teacher, 2000));
  await fill(teacher, STROKES);
  const pupil = await joinBoard(user, 'pupil');
  const joined = await pupil.evaluateHandle(() => {
    const { net } = workbench;
    const [joined, joinRoom] = [{ at: 0 }, net.joinRoom.bind(net)];
    // Notes the time, then passes the call on. The original had to be bound, as it is called here
    // without its object.
    net.joinRoom = (command) => ((joined.at = Date.now()), joinRoom(command));
    return joined;
  });
  const values = [];
  for (let run = 0; run < 5; run++) {
    await pupil.waitForFunction(() => boardBench.sketchpad.getMemberInfo('TEA').roomId);
    await pupil.evaluate(() => {
      const roomId = boardBench.sketchpad.getMemberInfo('TEA').roomId!;
      boardBench.board.start({ roomId, userType: 'STU' });
    });
    values.push((await frameWith(pupil, STROKES)) - (await joined.jsonValue()).at);
  }
  report(`Strokes of ${POINTS} points`, [
    { name: `${STROKES} from the join to the screen`, values, unit: 'ms', aim: 600 },
    { name: '2000 rebuilt and painted at once', values: rebuilding, unit: 'ms', aim: 300 },
  ]);
});

test('drawing over a full board', async ({ user }) => {
  const teacher = await joinBoard(user, 'teacher');
  await fill(teacher, STROKES);
  await slowProcessor(teacher);
  const frames = await teacher.evaluateHandle(() => {
    const frames: number[] = [];
    const note = (time: number) => (frames.push(time), requestAnimationFrame(note));
    requestAnimationFrame(note);
    return frames;
  });
  const rates = [];
  for (let run = 0; run < 5; run++) {
    // Emptied in place, because note keeps pushing into this very array.
    await frames.evaluate((frames) => (frames.length = 0));
    for (const index of [0, 1, 2]) await drawStroke(teacher, scribble(run * 3 + index).slice(0, 12));
    const times = await frames.jsonValue();
    // There is one gap less than there are times: 30 times across 500 ms make 29 * 1000 / 500 = 58
    // frames a second.
    rates.push(((times.length - 1) * 1000) / (times.at(-1)! - times[0]));
  }
  report(`Drawing over ${STROKES} strokes on a slow processor: ${rates.map(Math.round).join(', ')} frames a second`, [
    { name: 'a frame takes', values: rates.map((rate) => 1000 / rate), unit: 'ms', aim: FRAME_AT_58_MS },
  ]);
});
