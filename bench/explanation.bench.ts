import { TICK_MS, readTimeline } from '@/records/board/recording';
import { LYING_PHONE } from '../e2e/support/board';
import {
  RECORDING_TABLET,
  dragKnobTo,
  expectBoardPicture,
  replyTo,
  startRecording,
  stopRecording,
} from '../e2e/support/explanation';
import { PEOPLE, expect, expectRoute, test } from '../e2e/support/fixtures';
import { press } from '../e2e/support/screen';
import { TASKS } from '../server/seeds/task-table';
import { report } from './measure';

const STROKES = 2000;
const POINTS = 50;
const TICKS = (30 * 60_000) / TICK_MS;
const SITTINGS = 100;
/** Parts of the whole length, forwards and backwards. Nothing is ever cleared, so the far end is the worst. */
const SEEKS = [0.98, 0.1, 0.9, 0.5, 0.97, 0.25, 0.75, 0.99, 0.95];

test.use({ appDir: 'dist/app/browser' });

test('explanation', async ({ user, server }) => {
  const { id } = TASKS.held;
  const tablet = await user(PEOPLE.teacher, { ...RECORDING_TABLET, path: `/#/marking?key=${id}`, clock: true });
  await expectBoardPicture(tablet);
  await startRecording(tablet);
  for (let sitting = 0; sitting < SITTINGS; sitting++) {
    const count = STROKES / SITTINGS;
    await tablet.locator('.upper-canvas').evaluate(scribble, { first: sitting * count, count, points: POINTS });
    await tablet.clock.fastForward((TICKS * TICK_MS) / SITTINGS);
  }
  await stopRecording(tablet);
  const tapped = performance.now();
  await press(tablet, '保存提交');
  await expectRoute(tablet, '/pad/tea');
  const saving = performance.now() - tapped;
  const { content, duration } = await replyTo(server, id);
  expect(readTimeline(content)).toHaveLength(STROKES);

  const phone = await user(PEOPLE.pupil, { ...LYING_PHONE, path: `/#/replay?key=${id}` });
  await expect(phone.getByRole('button', { name: '暂停' })).toBeVisible();
  const seeks = [];
  for (const part of SEEKS) {
    const watch = await phone.evaluateHandle(timeNextSeek);
    await dragKnobTo(phone, Math.round(part * 2 * duration));
    seeks.push(await watch.evaluate(({ took }) => took));
  }

  report(`A recording of ${Math.round(duration / 60)} minutes with ${STROKES} strokes, in the production build`, [
    { name: 'its timeline', values: [content.length / 1e6], unit: 'MB', aim: 20 },
    { name: 'save, with seconds of voice only', values: [saving], unit: 'ms' },
    { name: 'knob let go → board painted', values: seeks, unit: 'ms', aim: 300 },
    { name: 'the slowest of these seeks', values: [Math.max(...seeks)], unit: 'ms', aim: 300 },
  ]);
});

/** Writes small loops in rows, as a pen would. */
function scribble(canvas: Element, { first, count, points }: Record<'first' | 'count' | 'points', number>): void {
  for (let stroke = first; stroke < first + count; stroke++) {
    for (let point = 0; point <= points; point++) {
      const type = point === 0 ? 'pointerdown' : point === points ? 'pointerup' : 'pointermove';
      const clientX = 100 + (stroke % 40) * 24 + point / 2 + 8 * Math.cos(point / 3);
      const clientY = 20 + Math.floor(stroke / 40) * 14 + 8 * Math.sin(point / 3);
      canvas.dispatchEvent(new PointerEvent(type, { clientX, clientY, isPrimary: true, bubbles: true }));
    }
  }
}

/** Reading a pixel back makes the browser finish what it has only noted down for painting. */
function timeNextSeek(): { took: Promise<number> } {
  const took = new Promise<number>((resolve) => {
    const time = ({ timeStamp }: Event) =>
      requestAnimationFrame(() =>
        setTimeout(() => {
          document.querySelector<HTMLCanvasElement>('.lower-canvas')!.getContext('2d')!.getImageData(0, 0, 1, 1);
          resolve(performance.now() - timeStamp);
        }),
      );
    addEventListener('mouseup', time, { once: true, capture: true });
  });
  return { took };
}
