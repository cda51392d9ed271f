/*
 * Measures long recorded explanations. The first test records 2000 strokes over a simulated half
 * hour, saves them, and times jumps to other places in the replay on a phone. The second sends and
 * reads back a large explanation while longestWait, from a thread of its own, keeps asking the
 * same server for something small. That shows how long other requests are held up.
 */
import { once } from 'node:events';
import { setTimeout as pause } from 'node:timers/promises';
import { Worker } from 'node:worker_threads';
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
/**
 * Half an hour, counted in the recorder's ticks.
 */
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
    // Each sitting of 20 strokes is followed by a jump of 1,800,000 / 100 = 18,000 ms. A due timer
    // fires at most once in such a jump, however often it would have fired in that time.
    await tablet.clock.fastForward((TICKS * TICK_MS) / SITTINGS);
  }
  await stopRecording(tablet);
  // Taken in the test's process, because the clock of the tablet's page is under the test's
  // control.
  const tapped = performance.now();
  await press(tablet, '保存提交');
  await expectRoute(tablet, '/pad/tea');
  const saving = performance.now() - tapped;
  const { content, duration } = await replyTo(server, id);
  // Makes sure that no stroke was lost, as the figures below would otherwise be for a smaller
  // recording.
  expect(readTimeline(content)).toHaveLength(STROKES);

  const phone = await user(PEOPLE.pupil, { ...LYING_PHONE, path: `/#/replay?key=${id}` });
  await expect(phone.getByRole('button', { name: '暂停' })).toBeVisible();
  const seeks = [];
  for (const part of SEEKS) {
    const watch = await phone.evaluateHandle(timeNextSeek);
    // The knob's positions are half seconds: a quarter of 1800 seconds is position 900.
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

test('others beside a long explanation', async ({ server }) => {
  const { id } = TASKS.held;
  const path = Array.from({ length: 50 }, (_, at) => ['Q', 100.123 + at, 200.5 + at, 101.25 + at, 201.75 + at]);
  // Together 5000 * 50 = 250,000 curve segments.
  const cmdList = Array.from({ length: 5000 }, (_, number) => ({ code: '101', id: `${number}`, timeSeconds: 2, path }));
  const content = JSON.stringify({ cmdList, screen: { w: 1280, h: 800 } });
  const reply = { questionId: id, content, duration: 60, voiceUrl: 'http://localhost/voice', imgUrl: '' };

  const runs = [];
  for (let run = 0; run < 9; run++) {
    const whileTaken = await longestWait(server.url, () =>
      server.ok(PEOPLE.teacher.id, 'POST /velko/questionsQueue/complete', reply),
    );
    const whileRead = await longestWait(server.url, () => replyTo(server, id));
    runs.push({ whileTaken, whileRead });
  }
  report(`The longest that another request waits beside an explanation of ${Math.round(content.length / 1e6)} MB`, [
    { name: 'while it is taken', values: runs.map(({ whileTaken }) => whileTaken), unit: 'ms', aim: 100 },
    { name: 'while it is read', values: runs.map(({ whileRead }) => whileRead), unit: 'ms', aim: 100 },
  ]);
});

/** Asks for something small again and again, in a thread that has nothing else to do. */
async function longestWait(url: string, run: () => Promise<unknown>): Promise<number> {
  // Runs from its source text in the worker, so it can use nothing from this module: it imports
  // parentPort itself and gets the address as an argument.
  const watch = async (url: string) => {
    const { parentPort } = await import('node:worker_threads');
    let [isOver, longest] = [false, 0];
    parentPort!.once('message', () => (isOver = true));
    for (let count = 0; !isOver; count++) {
      const start = performance.now();
      // The body is read to its end, so that the connection is free for the next request.
      await (await fetch(`${url}/prod-api/nothing`)).text();
      // The first has to connect.
      if (count) longest = Math.max(longest, performance.now() - start);
      // Sent once the connection stands and one request has been timed, so the work begins under a
      // running watch.
      if (count === 1) parentPort!.postMessage('watching');
    }
    parentPort!.postMessage(longest);
  };
  const watcher = new Worker(`(${watch})(${JSON.stringify(url)})`, { eval: true });
  // The worker sends two messages, and their order matters: this one says that it is watching, the
  // one at the end brings the longest wait.
  await once(watcher, 'message');
  await run();
  // Watches a little beyond the end of the work, for requests that it still holds up.
  await pause(20);
  watcher.postMessage('over');
  return (await once(watcher, 'message'))[0];
}

/** Writes small loops in rows, as a pen would. */
function scribble(canvas: Element, { first, count, points }: Record<'first' | 'count' | 'points', number>): void {
  for (let stroke = first; stroke < first + count; stroke++) {
    for (let point = 0; point <= points; point++) {
      const type = point === 0 ? 'pointerdown' : point === points ? 'pointerup' : 'pointermove';
      // Forty loops to a row, 24 apart, and rows 14 apart: stroke 83 is in column 3 of row 2,
      // around 172 across and 48 down.
      const clientX = 100 + (stroke % 40) * 24 + point / 2 + 8 * Math.cos(point / 3);
      const clientY = 20 + Math.floor(stroke / 40) * 14 + 8 * Math.sin(point / 3);
      canvas.dispatchEvent(new PointerEvent(type, { clientX, clientY, isPrimary: true, bubbles: true }));
    }
  }
}

/** Reading a pixel back makes the browser finish what it has only noted down for painting. */
function timeNextSeek(): { took: Promise<number> } {
  const took = new Promise<number>((resolve) => {
    // The frame callback runs before the painting and the timeout after it, so the pixel is read
    // when the frame's drawing has been issued. The event's time stamp and performance.now() share
    // one clock.
    const time = ({ timeStamp }: Event) =>
      requestAnimationFrame(() =>
        setTimeout(() => {
          document.querySelector<HTMLCanvasElement>('.lower-canvas')!.getContext('2d')!.getImageData(0, 0, 1, 1);
          resolve(performance.now() - timeStamp);
        }),
      );
    addEventListener('mouseup', time, { once: true, capture: true });
  });
  // The promise is wrapped in an object because evaluateHandle would await a bare one, and the
  // knob is moved only after that call returns.
  return { took };
}
