/*
 * Measures how long two people who join a call one after the other wait for picture and sound. A
 * script in each page notes three moments in a global object, which join and momentsOf write and
 * read from the test. The runs share nothing, since their browser contexts are closed at the end.
 */
import type { Page } from '@playwright/test';
import { PEOPLE, test } from '../e2e/support/fixtures';
import { TEST_CHANNEL } from '@/records/signalling';
import { report } from './measure';

const RUNS = 7;
/** As between a room's preparation of its call and the join. */
const PREPARATION_MS = 2000;

/** When a page joined, and first had the other's picture and sound, on a clock that all pages share. */
type Moments = Partial<Record<'joined' | 'picture' | 'sound', number>>;

/**
 * Exists in the page, not here: noteMoments puts it on the window, and the functions given to
 * evaluate find it there.
 */
declare const moments: Moments;

test('joining a call', async ({ user }) => {
  const picture = [];
  const sound = [];
  for (let run = 0; run < RUNS; run++) {
    const pages = [];
    for (const person of [PEOPLE.teacher, PEOPLE.pupil]) {
      const page = await user(person, { path: null, permissions: ['camera', 'microphone'] });
      // Has to precede the goto, so that RTCPeerConnection is replaced before the app's scripts
      // run.
      await page.addInitScript(noteMoments);
      await page.goto('/#/agora');
      await page.getByRole('button', { name: 'JOIN' }).waitFor();
      await join(page);
      pages.push(page);
    }
    const [first, second] = await Promise.all(pages.map(momentsOf));
    // The slower side counts: pictures at 10250 and 10310 after a second join at 10050 give 260.
    picture.push(Math.max(first.picture, second.picture) - second.joined);
    sound.push(Math.max(first.sound, second.sound) - second.joined);
    await Promise.all(pages.map((page) => page.context().close()));
  }
  report('From the second one’s join until both sides have the other’s', [
    { name: 'picture', values: picture, unit: 'ms', aim: 299 },
    { name: 'sound', values: sound, unit: 'ms', aim: 185 },
  ]);
});

async function join(page: Page): Promise<void> {
  await page.evaluate(() => workbench.agora.init('ionContent'));
  await page.waitForTimeout(PREPARATION_MS);
  await page.evaluate((roomId) => {
    moments.joined = Date.now();
    return workbench.agora.joinRoom({ roomId });
  }, TEST_CHANNEL);
}

async function momentsOf(page: Page): Promise<Required<Moments>> {
  // Looking twice a second is enough, because the page itself has noted the exact moments.
  await page.waitForFunction(() => moments.picture && moments.sound, null, { polling: 500 });
  return page.evaluate(() => moments as Required<Moments>);
}

/** Runs in the page. The picture is there with its first decoded frame, the sound when its first packet is played. */
function noteMoments(): void {
  const moments: Moments = {};
  Object.assign(window, { moments });
  const noteFrame = ({ target }: Event) => (target as Element).closest('.pop-view') && (moments.picture ??= Date.now());
  // This event does not bubble, so a listener on the document hears it only while capturing.
  document.addEventListener('loadeddata', noteFrame, true);
  window.RTCPeerConnection = class extends RTCPeerConnection {
    constructor(configuration?: RTCConfiguration) {
      super(configuration);
      // No event tells of the first packet, so the receiver is asked every 4 ms until it names a
      // source. The timer then ends.
      const timer = setInterval(() => {
        const receiver = this.getReceivers().find(({ track }) => track.kind === 'audio');
        if (!receiver?.getSynchronizationSources().length) return;
        moments.sound ??= Date.now();
        clearInterval(timer);
      }, 4);
    }
  };
}
